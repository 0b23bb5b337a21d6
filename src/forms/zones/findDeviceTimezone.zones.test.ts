import { expect, test } from 'vitest'
import { findDeviceTimezone } from './findDeviceTimezone'
import type { ServerTimezone } from '@/core/records/serverTimezone'

const iana = Intl.DateTimeFormat().resolvedOptions().timeZone
const names: Record<string, [summer: string, winter: string]> = {
  UTC: ['Coordinated Universal Time', 'Coordinated Universal Time'],
  'Europe/Berlin': ['Central European Summer Time', 'Central European Standard Time'],
  'America/New_York': ['Eastern Daylight Time', 'Eastern Standard Time'],
  'Asia/Kolkata': ['India Standard Time', 'India Standard Time'],
  'Asia/Calcutta': ['India Standard Time', 'India Standard Time'],
}

function zone(code: string, othercodes: string[] = []): ServerTimezone {
  const rest = { offset: 0, standardcode: '', description: '', disabled: false }
  return { code, ianacode: `${code}/iana`, othercodes, ...rest }
}

test('the device is known by its name of either season', () => {
  const [summer, winter] = names[iana] ?? ['', '']
  const other = zone('other', ['Tonga Standard Time'])
  for (const now of [new Date(2025, 0, 1), new Date(2025, 6, 31, 23)]) {
    const find = (timezones: ServerTimezone[] | null) => findDeviceTimezone(timezones, iana, now)
    expect(find([other, zone(summer)]).device).toBe(summer)
    expect(find([other, zone('by-summer', [summer])]).device).toBe('by-summer')
    expect(find([other, zone('by-winter', [winter])])).toEqual({
      device: 'by-winter',
      device_iana: 'by-winter/iana',
    })
    const sameIana = { ...zone('by-iana'), ianacode: iana }
    expect(find([other, sameIana]).device).toBe('by-iana')
    expect(find([other])).toEqual({ device: summer, device_iana: iana })
    expect(find(null)).toEqual({ device: summer, device_iana: iana })
  }
})
