import { beforeEach, expect, test } from 'vitest'
import { defineComponent, nextTick, ref } from 'vue'
import { provideHost } from '@/core/host'
import { serve, show, type AskedRequest } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useDay } from './useDay'

const READ = 'loadreservationoccurrences'
const monday = new Date(2026, 5, 8)
const tuesday = new Date(2026, 5, 9)

const booking = (id: string, ...locations: number[]) => ({
  id,
  locations,
  subject: `Meeting ${id}`,
  startdate: '2026-06-08T10:00:00',
  enddate: '2026-06-08T11:00:00',
  occurrencedate: '2026-06-08T10:00:00',
})

/** A response that the test resolves by hand. */
function heldAnswer() {
  let answer: (found: unknown) => void = () => {}
  const promise = new Promise((resolve) => (answer = resolve))
  return { promise, answer }
}

async function open(joined: Record<number, number[]> = {}) {
  const date = ref(monday)
  const zone = ref('Europe/London')
  let day!: ReturnType<typeof useDay>
  await show(
    defineComponent(() => {
      provideHost({ authkit: useAuthkitStore, settings: useSettingsStore })
      day = useDay({
        day: () => date.value,
        zone: () => zone.value,
        joined: (place) => joined[place] ?? [],
      })
      return () => null
    }),
  )
  return { day, date, zone }
}

const subjects = ({ reservations }: ReturnType<typeof useDay>) =>
  reservations.map(({ subject }) => subject)
const placesOf = ({ body }: AskedRequest) => (body as { locationids: number[] }).locationids

beforeEach(() => {
  serve(READ, [])
})

test('a place is loaded for one day only, and late answers for another come to nothing', async () => {
  const { promise, answer } = heldAnswer()
  serve(READ, () => promise, [booking('2', 1)])
  const { day, date } = await open()
  const first = day.want([1])
  date.value = tuesday
  expect(day.places()).toEqual([])
  await day.want([1])
  answer([booking('1', 1)])
  await first
  expect(day.stateOf(1)).toBe('ready')
  expect(subjects(day)).toEqual(['Meeting 2'])
})

test('the day is that of the zone, not of the device', async () => {
  const asked = serve(READ, [])
  const { day, zone } = await open()
  zone.value = 'Asia/Kolkata'
  await day.want([1])
  expect(asked[0]?.body).toMatchObject({
    date: '2026-06-07T18:30:00.000Z',
    timezone: 'UTC',
    range: 1,
  })
})

test('what can’t be read never looks free, and is read again together', async () => {
  const asked = serve(READ, 500, [booking('1', 1)])
  const { day } = await open()
  await day.want([1, 2])
  expect([1, 2].map(day.stateOf)).toEqual(['failed', 'failed'])
  await day.want([1, 2])
  expect(asked).toHaveLength(1)
  await day.retry()
  expect([1, 2].map(day.stateOf)).toEqual(['ready', 'ready'])
})

test('only what is missing is asked for, with the rooms that are joined', async () => {
  const asked = serve(READ, [])
  const { day } = await open({ 3: [4, 5] })
  await day.want([1, 2])
  await day.want([2, 3])
  expect(asked.map(placesOf)).toEqual([
    [1, 2],
    [3, 4, 5],
  ])
  // The places that are polled.
  expect(day.places()).toEqual([1, 2, 3, 4, 5])
})

test('news are read one after the other, however many come while the server is slow', async () => {
  const { promise, answer } = heldAnswer()
  const asked = serve(READ, [booking('1', 1)], () => promise, [booking('3', 1)])
  const { day } = await open()
  await day.want([1])
  day.refresh()
  day.refresh()
  day.refresh()
  expect(day.stateOf(1)).toBe('ready')
  await expect.poll(() => asked.length).toBe(2)
  answer([booking('2', 1)])
  await expect.poll(() => subjects(day)).toEqual(['Meeting 3'])
  expect(asked).toHaveLength(3)
})

test('a failed read of news keeps what is known, and the next occasion catches up', async () => {
  const asked = serve(READ, [booking('1', 1)], 500, [booking('2', 1)])
  const { day } = await open()
  await day.want([1])
  day.catchUp()
  expect(asked).toHaveLength(1)
  day.refresh()
  await expect.poll(() => asked.length).toBe(2)
  await nextTick()
  await expect.poll(() => (day.catchUp(), asked.length)).toBe(3)
  await expect.poll(() => subjects(day)).toEqual(['Meeting 2'])
})

test('reservations of other places stay when one place is read', async () => {
  serve(READ, [booking('1', 1), booking('2', 1, 2)], [booking('3', 3)])
  const { day } = await open()
  await day.want([1, 2])
  await day.want([3])
  expect(subjects(day)).toEqual(['Meeting 1', 'Meeting 2', 'Meeting 3'])
})

test('an answer that was asked for before one’s own save is dropped', async () => {
  const [stale, fresh] = [heldAnswer(), heldAnswer()]
  const asked = serve(
    READ,
    [booking('1', 1)],
    () => stale.promise,
    () => fresh.promise,
  )
  const { day } = await open()
  await day.want([1])
  const first = day.want([2])
  await expect.poll(() => asked.length).toBe(2)
  day.reload()
  stale.answer([booking('stale', 2)])
  await first
  expect(subjects(day)).toEqual(['Meeting 1'])
  fresh.answer([booking('fresh', 2)])
  await expect.poll(() => subjects(day)).toEqual(['Meeting fresh'])
  expect([1, 2].map(day.stateOf)).toEqual(['ready', 'ready'])
})

test('places stay outdated until they are read again, whatever else is read', async () => {
  const { day } = await open()
  await day.want([1])
  let isDown = true
  serve(READ, (asked: AskedRequest) => (isDown && placesOf(asked).includes(1) ? 500 : []))
  day.refresh()
  await expect.poll(() => day.isOutdated).toBe(true)
  await day.want([2])
  expect(day.isOutdated).toBe(true)
  isDown = false
  await day.retry()
  expect(day.isOutdated).toBe(false)
})
