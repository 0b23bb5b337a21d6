/*
 * Tests the store of daily statuses against served endpoints whose requests are recorded. The
 * cases cover how days are gathered into requests, what the cache keeps or drops on a reload, a
 * logout or a change, and how refused or lost changes are answered. The target user is loaded
 * before each test, because the store forgets its days whenever the target's id changes.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { resetCaches } from '@/core/caches/cacheResets'
import { addDays } from '@/core/dates/calendar'
import { ATTENDEE_LOCATION, RECURRENCE_TYPES, USER_STATUS } from '@/core/codes'
import { convertDateToASPNET, parseServerDate, toServerIsoString } from '@/core/dates/dates'
import { provideHost } from '@/core/host'
import { serve, serveDemo, type AskedRequest } from '@/core/testing'
import { useUserStore } from './userStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useUserstatusStore } from './userstatusStore'

const { IN_OFFICE, AT_HOME } = USER_STATUS
/**
 * Months count from zero, so this is 2 March 2026 and `friday` is 6 March.
 */
const monday = new Date(2026, 2, 2)
const friday = addDays(monday, 4)

function record(date: Date, status: number = IN_OFFICE, explicit = false) {
  return { date: toServerIsoString(date), status: [status], explicit, buildingids: [7] }
}

/** Answers every day that is asked for. */
function serveDays(status?: number, explicit?: boolean) {
  return serve('getuserstatus', ({ body }: AskedRequest) => {
    const { datefrom, dateto } = body as Record<string, string>
    const days = []
    // `dateto` is 23:59 on the last day, so comparing with `<` still includes that day's midnight.
    for (let day = parseServerDate(datefrom); day < parseServerDate(dateto); day = addDays(day, 1))
      days.push(record(day, status, explicit))
    return days
  })
}

/**
 * Shortens a request to its month and day, with the time kept for the end, such as '03-02
 * 03-22T23:59'.
 */
function daysOf({ body }: AskedRequest) {
  const { datefrom, dateto } = body as Record<string, string>
  return `${datefrom.slice(5, 10)} ${dateto.slice(5, 16)}`
}

beforeEach(async () => {
  await serveDemo()
  await signInToDemo()
  await useUserStore().loadUsers()
})

test('a strip of single days is read at once, long spans piece by piece, and each day only once', async () => {
  const requests = serveDays()
  const statuses = useUserstatusStore()
  // These are 21 separate calls, for 2 to 22 March, made without waiting in between. They must end
  // up in a single request.
  const strip = Array.from({ length: 21 }, (_, index) => addDays(monday, index))
  const [[first]] = await Promise.all(strip.map((day) => statuses.getUserStatus(day, day)))
  expect(first).toMatchObject({ status: [IN_OFFICE], buildingids: [7] })
  expect(requests.map(daysOf)).toEqual(['03-02 03-22T23:59'])
  expect(requests[0].body).toMatchObject({ includebuildingids: true })

  await statuses.getUserStatus(monday, friday)
  expect(requests).toHaveLength(1)
  // The span runs from 2 March to 26 May, 86 days. The first 21 are known, so 65 are left to read,
  // in pieces of 30, 30 and 5 days.
  expect(await statuses.getUserStatus(monday, addDays(monday, 85))).toHaveLength(86)
  expect(requests.slice(1).map(daysOf)).toEqual([
    '03-23 04-21T23:59',
    '04-22 05-21T23:59',
    '05-22 05-26T23:59',
  ])
  // Any time of day leads to the same cached record, because the store looks it up by the day's
  // midnight.
  expect(statuses.getCache(new Date(2026, 2, 3, 18, 45).getTime())).toBe(
    statuses.getCache(new Date(2026, 2, 3).getTime()),
  )
})

test('a month comes with the days around it', async () => {
  const requests = serveDays()
  // For April, day -7 is 24 March and day 31 is 1 May. The first chunk covers 30 days up to 22
  // April, and the second is cut off at the end.
  await useUserstatusStore().getUserStatusForMonth(0, new Date(2026, 3, 15))
  expect(requests.map(daysOf)).toEqual(['03-24 04-22T23:59', '04-23 05-01T23:59'])
})

test('a day that could not be read is asked for again', async () => {
  // The first request fails and the second gets the record. A failed day is left out of the result
  // instead of rejecting the call, and it must not be remembered as read.
  const requests = serve('getuserstatus', 503, [record(monday)])
  const statuses = useUserstatusStore()
  expect(await statuses.getUserStatus(monday, monday)).toEqual([])
  expect(await statuses.getUserStatus(monday, monday)).toHaveLength(1)
  expect(requests).toHaveLength(2)
})

test('known days stay on screen while they are read again, for whoever one acts for', async () => {
  serveDays()
  const statuses = useUserstatusStore()
  await statuses.getUserStatus(monday, friday)
  // The target now differs from the primary user, so the reload has to carry id 2 in its delegate
  // header.
  provideHost({ user: () => ({ primaryUserId: 1, targetUserId: 2 }) })
  const requests = serveDays(AT_HOME)
  statuses.resetCache()
  // Nothing is awaited since the reset, so the old status must still be there. The new one
  // replaces it once the answer arrives.
  expect(statuses.getCache(friday.getTime())).toMatchObject({ status: [IN_OFFICE] })
  await vi.waitFor(() =>
    expect(statuses.getCache(friday.getTime())).toMatchObject({ status: [AT_HOME] }),
  )
  expect(requests.map(({ headers }) => headers.get('fennoro-delegateRequest'))).toEqual(['2'])
  // Leaves no user ids behind that would make later requests act for user 2.
  provideHost({ user: () => ({}) })
})

test('nothing outlasts the logout, not even an answer under way', async () => {
  serveDays()
  const statuses = useUserstatusStore()
  await statuses.getUserStatus(monday, monday)
  // Not awaited yet: the reset has to happen while this read is under way, and its answer must not
  // fill the emptied cache.
  const late = statuses.getUserStatus(friday, friday)
  resetCaches(['userstatus'])
  await late
  expect([monday, friday].map((day) => statuses.getCache(day.getTime()))).toEqual([null, null])
})

test('a change counts more than an older read under way, and a refusal is answered', async () => {
  serveDays()
  const statuses = useUserstatusStore()
  const refusal = { type: 'VX3.PermissionException', message: 'No' }
  // The first change is accepted and the second is refused with a 403.
  serve('updateuserstatus', [record(monday, AT_HOME, true)], () =>
    Response.json(refusal, { status: 403 }),
  )
  // Starts before the change but is awaited after it. Its answer says "in the office" and must not
  // overwrite the newer "at home".
  const read = statuses.getUserStatus(monday, monday)
  await statuses.updateuserstatus({ date: monday, status: AT_HOME })
  await read
  expect(statuses.getCache(monday.getTime())).toMatchObject({ status: [AT_HOME] })
  // The refusal comes back as a resolved value, so a caller has to look at the result instead of
  // catching an error.
  expect(await statuses.updateuserstatus({ date: monday, status: IN_OFFICE })).toMatchObject(
    refusal,
  )
})

// Each row gives the change, the day as it is read afterwards and whether that proves the change
// was made. A status counts only if it is explicit and the only one on that day; without a status,
// the building ids are compared.
test.each([
  ['is found done', { status: AT_HOME }, record(monday, AT_HOME, true), true],
  ['is no success when the day says otherwise', { status: AT_HOME }, record(monday), false],
  ['of the building is found done', { buildingid: 7 }, { ...record(monday), buildingid: 7 }, true],
])('a change whose answer is lost %s', async (_, change, now, isDone) => {
  const statuses = useUserstatusStore()
  // This failure counts as a lost answer, so the store reads the day again to find out whether the
  // change was made.
  serve('updateuserstatus', () => Response.json('<html>', { status: 502 }))
  serve('getuserstatus', [now])
  const answer = await statuses.updateuserstatus({ date: monday, ...change })
  // An array of records means success; otherwise the original error is returned. The day that was
  // read is cached either way.
  expect(Array.isArray(answer)).toBe(isDone)
  expect(statuses.getCache(monday.getTime())).toMatchObject(now)
})

test.each([
  ['the person is there', {}, ['2', '3']],
  ['the person takes part from elsewhere', { physicallocation: ATTENDEE_LOCATION.REMOTE }, []],
])('after a reservation in which %s', async (_, attendance, writtenDays) => {
  const statuses = useUserstatusStore()
  // The days must be explicit: the store writes "in the office" only if the user had chosen a
  // status for the reservation's first day.
  serveDays(AT_HOME, true)
  await statuses.getUserStatus(monday, friday)
  const updates = serve('updateuserstatus', ({ body }: AskedRequest) => [
    record(parseServerDate((body as { date: string }).date), IN_OFFICE, true),
  ])
  const saved = {
    id: '5',
    reservationrecurrence: { recurrencetype: RECURRENCE_TYPES.NONE },
    occurrence: {
      occurrenceDate: '',
      startDate: convertDateToASPNET(new Date(2026, 2, 2, 9)),
      // Midnight: the fourth is another day.
      endDate: convertDateToASPNET(new Date(2026, 2, 4)),
      attendees: [{ userid: useUserStore().targetUserId, ...attendance }],
    },
  }
  expect(await statuses.updateCacheForReservation(saved)).toBe(saved)
  // Picks the last digit of the day, so '2' is 2 March.
  expect(updates.map(({ body }) => (body as { date: string }).date.slice(9, 10))).toEqual(
    writtenDays,
  )
  // With the person there, the second and third are rewritten. With a remote attendee they are
  // dropped, and a dropped day has no status. The fourth stays "at home" in both cases.
  const known = [2, 3, 4].map((day) => statuses.getCache(new Date(2026, 2, day).getTime())?.status)
  const changed = writtenDays.length ? [IN_OFFICE] : undefined
  expect(known).toEqual([changed, changed, [AT_HOME]])
})

test('equal questions about colleagues are asked once', async () => {
  const requests = serve('getcontactstatus', [{ userid: 5, status: [record(monday, AT_HOME)] }])
  const statuses = useUserstatusStore()
  // The second call finds the first one still under way and shares its promise.
  const [answer] = await Promise.all(
    [1, 2].map(() => statuses.getContactStatus([5], monday, friday)),
  )
  expect(answer?.get(5)?.get(monday.getTime())).toMatchObject({ status: [AT_HOME] })
  expect(requests).toHaveLength(1)
  // Finished reads are not kept, so the same question now causes a second request.
  await statuses.getContactStatus([5], monday, friday)
  expect(requests).toHaveLength(2)
})
