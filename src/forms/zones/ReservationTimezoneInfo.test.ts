/*
 * Checks how the zone display orders the zones in play, reacts to a changed reservation and
 * reports a failed look-up. The slots print plain text, so each test reads the state off the
 * screen.
 */
import { expect, test } from 'vitest'
import { h, reactive } from 'vue'
import { BERLIN, LONDON, NEW_YORK } from '../samplePickerServices'
import { showPicker } from '../showPicker'
import ReservationTimezoneInfo from './ReservationTimezoneInfo.vue'
import type { ReservationTimezones } from './timezoneInfo'

const slots = {
  loading: () => 'Loading',
  error: () => 'Failed',
  ready: (info: ReservationTimezones) => info.all_timezones.join(', '),
}

test('another zone for the reservation comes first at once, without asking for the places again', async () => {
  const reservation = reactive<{ locations: number[]; timezone: string }>({
    locations: [1, 2],
    timezone: BERLIN,
  })
  // Counts the look-ups, to tell a reordering from a new load.
  let asked = 0
  const loadAllParents = async (id: number) => {
    asked++
    return [{ timezone: id === 1 ? LONDON : NEW_YORK }]
  }
  const screen = await showPicker(
    () => h(ReservationTimezoneInfo, { reservation }, slots),
    {},
    { locationInfo: { loadAllParents } },
  )
  // Keeps at most three entries. While the places load this gives "Loading", so the expectations
  // poll.
  const zonesInPlay = () => screen.element().textContent?.split(', ').slice(0, 3)
  await expect.poll(zonesInPlay).toEqual([BERLIN, LONDON, NEW_YORK])
  reservation.timezone = NEW_YORK
  // New York is not repeated for location 2, and Berlin drops out because no location uses it.
  await expect.poll(zonesInPlay).toEqual([NEW_YORK, LONDON])
  // One look-up for each location; the zone change added none.
  expect(asked).toBe(2)
})

test('a place that can’t be read is told', async () => {
  const reservation = { locations: [1] }
  const loadAllParents = () => Promise.reject(new Error('gone'))
  const screen = await showPicker(
    () => h(ReservationTimezoneInfo, { reservation }, slots),
    {},
    { locationInfo: { loadAllParents } },
  )
  await expect.element(screen.getByText('Failed')).toBeVisible()
})
