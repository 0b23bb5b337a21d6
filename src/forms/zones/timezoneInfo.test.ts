import { expect, test } from 'vitest'
import { loadLocationTimezones, withReservationTimezone, zoneOfLocation } from './timezoneInfo'

const tz_map = { BER: 'Europe/Berlin', LON: 'Europe/London', NYC: 'America/New_York' }
const session = {
  device: 'BER',
  device_iana: 'Europe/Berlin',
  session: 'LON',
  session_iana: 'Europe/London',
}

test.each([
  [[{ timezone: 'BER' }, { timezone: 'LON' }], 'BER'],
  [[{ timezone: '' }, { settings: [{ id: 'TimeZone', value: 'LON' }] }], 'LON'],
  [[{ timezone: '', settings: [{ id: 'timezone', value: '' }] }, { timezone: 'NYC' }], 'NYC'],
  [[{}, { settings: null }], undefined],
])('the nearest place with a zone decides: %j', (places, expected) => {
  expect(zoneOfLocation(places)).toBe(expected)
})

test('zones stand in the order of their answers, each once, then the device and the person', async () => {
  const slow = new Promise<void>((resolve) => setTimeout(resolve, 5))
  const places: Record<number, string> = { 1: 'LON', 2: 'NYC', 3: 'NYC', 4: '' }
  const info = await loadLocationTimezones([1, 2, 3, 4], session, tz_map, async (id) => {
    if (id === 1) await slow
    return [{ timezone: places[id] }]
  })
  expect(info.locations).toEqual(['NYC', 'LON'])
  expect(info.all_timezones).toEqual(['NYC', 'LON', 'BER'])
  expect(info.all_timezones_iana).toEqual(['America/New_York', 'Europe/London', 'Europe/Berlin'])

  const known = withReservationTimezone(info, 'BER', tz_map)
  expect(known.all_timezones).toEqual(['BER', 'NYC', 'LON'])
  expect(known.all_timezones_iana[0]).toBe('Europe/Berlin')
  const unknown = withReservationTimezone(info, 'XYZ', tz_map)
  expect(unknown.all_timezones).toEqual(['XYZ', 'NYC', 'LON', 'BER'])
  expect(unknown.reservation_iana).toBeNull()
})

test('a failed read fails the whole', async () => {
  const load = loadLocationTimezones([1], session, tz_map, () => Promise.reject(new Error('gone')))
  await expect(load).rejects.toThrow('gone')
})
