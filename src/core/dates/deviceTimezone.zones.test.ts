import { expect, test } from 'vitest'
import { getDeviceTimezoneSignature } from './deviceTimezone'

test('names the zone with its offsets in July and January', () => {
  const signatures: Record<string, string> = {
    UTC: 'Coordinated Universal Time+0>Coordinated Universal Time+0',
    'Europe/Berlin': 'Central European Summer Time-2>Central European Standard Time-1',
    'America/New_York': 'Eastern Daylight Time+4>Eastern Standard Time+5',
    'Asia/Kolkata': 'India Standard Time-5.5>India Standard Time-5.5',
  }
  expect(getDeviceTimezoneSignature()).toBe(signatures[process.env.TZ ?? ''])
})
