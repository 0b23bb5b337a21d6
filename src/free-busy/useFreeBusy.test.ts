import { expect, test, vi } from 'vitest'
import { defineComponent, reactive } from 'vue'
import { EXCHANGE_AVAILABILITY_STATUS } from '@/core/codes'
import { serve, show } from '@/core/testing'
import { hasAvailabilityToShow, useFreeBusy } from './useFreeBusy'

const { AVAILABLE, BUSY, UNKNOWN } = EXCHANGE_AVAILABILITY_STATUS
const at = (hour: number) => new Date(2027, 2, 1, hour)

async function watchCalendars(...answers: unknown[]) {
  const question = reactive({ userIds: [5], startDate: at(9), endDate: at(10), isEnabled: true })
  const requests = serve('webapi/users/outlookavailability', ...answers)
  let result = {} as ReturnType<typeof useFreeBusy>
  await show(
    defineComponent({
      setup() {
        result = useFreeBusy(() => question)
        return () => null
      },
    }),
  )
  return {
    question,
    requests,
    busy: () => result.value.counts[BUSY],
    users: () => result.value.users,
  }
}

test('calendars are asked once a change has settled, and only a late answer to it counts', async () => {
  const { question, requests, busy } = await watchCalendars(async () => {
    await new Promise((resolve) => setTimeout(resolve, 1200))
    return [{ userid: 5, status: BUSY }]
  }, [{ userid: 5, status: AVAILABLE }])
  question.endDate = at(11)
  question.endDate = at(12)
  await expect.poll(() => requests.length).toBe(1)
  expect(requests[0]?.body).toMatchObject({ dateto: '2027-03-01T12:00:00.000Z' })

  question.userIds = [5, 7]
  await expect.poll(() => requests.length).toBe(2)
  await new Promise((resolve) => setTimeout(resolve, 1000))
  expect(busy()).toBe(0)
})

test('nobody is asked over several days, without people, or where it is switched off', async () => {
  vi.useFakeTimers()
  const { question, requests } = await watchCalendars([{ userid: 5, status: BUSY }])
  Object.assign(question, { endDate: new Date(2027, 2, 2, 9) })
  await vi.advanceTimersByTimeAsync(600)
  Object.assign(question, { endDate: at(10), userIds: [] })
  await vi.advanceTimersByTimeAsync(600)
  Object.assign(question, { userIds: [5], isEnabled: false })
  await vi.advanceTimersByTimeAsync(600)
  expect(requests).toEqual([])
})

test('those who are in the meeting already can turn out to be busy, not free', async () => {
  const answers = [
    [{ userid: 9, status: AVAILABLE }],
    [
      { userid: 5, status: BUSY },
      { userid: 7, status: AVAILABLE },
    ],
    [
      { userid: 5, status: AVAILABLE },
      { userid: 7, status: AVAILABLE },
    ],
    [{ userid: 7, status: AVAILABLE }],
  ]
  const { question, users } = await watchCalendars(...answers)
  const booked = { userIds: [5, 7], startDate: at(9), endDate: at(10) }
  Object.assign(question, { userIds: [5, 7, 9], startDate: at(8), endDate: at(11), booked })
  await expect.poll(users).toEqual({ 5: BUSY, 7: UNKNOWN, 9: AVAILABLE })

  Object.assign(question, { userIds: [7], startDate: at(9) })
  await expect.poll(users).toEqual({ 7: UNKNOWN })
  // Now the same minutes are the whole time.
  question.startDate = at(10)
  await expect.poll(users).toEqual({ 7: AVAILABLE })
})

test('a banner is worth its place for busy people, or for free ones where asked', () => {
  const counts = { 1: 2, 2: 0, 3: 0 }
  expect(hasAvailabilityToShow({ users: {}, counts })).toBe(false)
  expect(hasAvailabilityToShow({ users: {}, counts }, true)).toBe(true)
  expect(hasAvailabilityToShow({ users: {}, counts: { ...counts, 2: 1 } })).toBe(true)
  expect(hasAvailabilityToShow()).toBe(false)
})
