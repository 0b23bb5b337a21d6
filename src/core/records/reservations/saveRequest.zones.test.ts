import { afterEach, beforeEach, expect, test } from 'vitest'
import { adjustReservationToTimezone } from '@/core/dates/dates'
import { host, provideHost } from '@/core/host'
import { toTrackedReservation } from './reservation'
import { buildSave6Request } from './saveRequest'

const nobody = host()
beforeEach(() =>
  provideHost({ settings: () => ({ fields: [], tz_map: { LON: 'Europe/London' } }) }),
)
afterEach(() => provideHost(nobody))

const wire = (time: string) => `/Date(${Date.parse(`2027-03-28T${time}Z`)})/`

/** From 00:30 to 02:30 in London. A device in Berlin has no 02:30 that night. */
function nightMeeting() {
  const startdate = new Date('2027-03-28T00:30Z')
  const enddate = new Date('2027-03-28T01:30Z')
  const record = { startdate, enddate, timezone: 'LON' }
  return toTrackedReservation(adjustReservationToTimezone(record, 'Europe/London'))
}

test('a time that the clock of the device skips is sent as the zone shows it', () => {
  expect(buildSave6Request(nightMeeting())).toMatchObject({
    startDate: wire('00:30'),
    endDate: wire('02:30'),
  })
})

test('a wall clock that was changed without its instant is sent as it is', () => {
  const changed = Object.assign(nightMeeting(), { enddate: new Date(2027, 2, 28, 5) })
  expect(buildSave6Request(changed).endDate).toBe(wire('05:00'))
})
