/*
 * Renders one place's day from served holds and reservations and checks the texts, the buttons and
 * the position of the wanted span. Holds decide what is taken, while reservations only add
 * details, so each test serves the two separately. Times are built in UTC and by default shown in
 * Asia/Kolkata, 5:30 ahead, which reveals any mix-up of zones.
 */
import { expect, test, vi } from 'vitest'
import { ATTENDEE_TYPE } from '@/core/codes'
import { convertDateToASPNET } from '@/core/dates/dates'
import { expectAccessible, serve, show } from '@/core/testing'
import DayAvailabilityTimeline from './DayAvailabilityTimeline.vue'
import { workingTime } from './workingTime'

const at = (hour: number) => new Date(Date.UTC(2026, 0, 13, hour))
const HOLDS = 'GetReservationTimesByLocationIds'
const RESERVATIONS = 'loadreservationoccurrences'

/**
 * A hold as the server sends it, with its times as ASP.NET dates in UTC. It belongs to the
 * `reservation` made with the same id.
 */
function hold(id: string, from: number, to: number) {
  const [start, end] = [at(from), at(to)].map((date) => convertDateToASPNET(date, true))
  return { locationid: 4, reservationid: id, occurrenceprepstart: start, occurrencecleanupend: end }
}

function reservation(id: string, from: number, to: number) {
  const attendees = [{ userid: 3, attendeetype: ATTENDEE_TYPE.HOST }]
  const [startdate, enddate] = [at(from), at(to)].map((date) => date.toISOString())
  return { id, subject: `Meeting ${id}`, startdate, enddate, occurrencedate: startdate, attendees }
}

/**
 * Working hours are 08:00 to 18:00 in the place's zone, UTC. With the default zone they show as
 * 13:30 to 23:30.
 */
function showDay(more: object = {}) {
  const user = { startofday: '08:00', endofday: '18:00', workingdays: 62 }
  return show(DayAvailabilityTimeline, {
    locationId: 4,
    date: at(12),
    workingTime: workingTime({}, at(12), 'UTC', user),
    placeZone: 'UTC',
    shownZone: 'Asia/Kolkata',
    ...more,
  })
}

test('a place is taken even if nobody can say by whom', async () => {
  serve(HOLDS, [hold('a', 10, 12)])
  serve(RESERVATIONS, 500)
  const day = await showDay()
  // 10:00 to 12:00 UTC is 15:30 to 17:30 in Kolkata, and the free time before it starts with the
  // working hours at 13:30. The failed reservations request must not hide either.
  await expect.element(day.getByText('Unavailable from 15:30 to 17:30')).toBeInTheDocument()
  await expect.element(day.getByText('Available from 13:30 to 15:30')).toBeInTheDocument()
})

test('a day that can’t be read is not called free, and can be tried again', async () => {
  // The first request for holds fails and the second finds none. Only after the retry may the
  // whole working day be called available.
  serve(HOLDS, 500, [])
  serve(RESERVATIONS, [])
  const day = await showDay()
  await day.getByRole('alert').getByRole('button').click()
  await expect.element(day.getByText('Available from 13:30 to 23:30')).toBeInTheDocument()
})

test('a reservation can be opened, and the wanted time lies over the day', async () => {
  serve(HOLDS, [hold('a', 10, 12)])
  serve(RESERVATIONS, [reservation('a', 10, 12)])
  serve('GetFullUsersById', [{ id: 3, name: 'Rosa Nkemelu' }])
  const onSegmentClick = vi.fn()
  // The wanted time, 9 to 11, starts halfway through the free box (8 to 10) and ends halfway
  // through the taken one (10 to 12).
  const day = await showDay({ onSegmentClick, startTime: at(9), endTime: at(11) })
  const box = day.getByRole('button', { name: 'Meeting a' })
  await expect.element(box).toHaveTextContent('Rosa Nkemelu')
  await expectAccessible(day)
  await box.click()
  expect(onSegmentClick.mock.lastCall?.[0]).toMatchObject({ id: 'a' })

  // From the middle of the free time to the middle of the taken one.
  const [first, last] = [...day.element().querySelectorAll('.day-timeline-wanted')]
  const free = first?.parentElement?.getBoundingClientRect()
  const taken = last?.parentElement?.getBoundingClientRect()
  // A precision of 0 allows a difference of less than half a pixel.
  expect(first?.getBoundingClientRect().left).toBeCloseTo(
    (free?.left ?? 0) + (free?.width ?? 0) / 2,
    0,
  )
  expect(last?.getBoundingClientRect().right).toBeCloseTo(
    (taken?.left ?? 0) + (taken?.width ?? 0) / 2,
    0,
  )
})

test('the wanted time is told wherever the day is scrolled to, and leads back', async () => {
  // Four separate holds make more boxes than fit into 24rem, so the strip has to scroll.
  serve(HOLDS, [hold('a', 9, 10), hold('b', 11, 12), hold('c', 13, 14), hold('d', 15, 16)])
  serve(RESERVATIONS, [])
  const wanted = { shownZone: 'UTC', startTime: at(8), endTime: at(9), style: 'inline-size: 24rem' }
  const day = await showDay(wanted)
  const time = day.getByText('09:00', { exact: true })
  await expect.element(time).toBeInViewport()
  const strip = day.getByRole('group').element()
  // At the far end the wanted time is out of view, so a button tells its start, 08:00, and scrolls
  // back to it.
  strip.scrollLeft = strip.scrollWidth
  await day.getByRole('button', { name: 'Scroll left 08:00' }).click()
  await expect.poll(() => strip.scrollLeft).toBe(0)
  await expect.element(time).toBeInViewport()
})

test('the times of the wanted span end where its shading does, also when a panel has grown since', async () => {
  serve(HOLDS, [hold('a', 10, 12)])
  serve(RESERVATIONS, [])
  // Imitates a panel that is still scaled down while it opens. Offsets measured from scaled
  // rectangles would be wrong once the scale is gone.
  document.body.style.scale = '0.8'
  const day = await showDay({ startTime: at(10), endTime: at(12), style: 'inline-size: 40rem' })
  // The times have to be laid out while the scale is on; removing it earlier would leave nothing
  // to test.
  await expect.poll(() => day.element().querySelector('.day-timeline-times')).not.toBeNull()
  document.body.style.scale = ''
  // A missing element counts as an empty rectangle, so polling goes on instead of failing on
  // undefined.
  const boxOf = (selector: string) =>
    day.element().querySelector(selector)?.getBoundingClientRect() ?? new DOMRect()
  const ends = (first: string, last: string) =>
    [boxOf(first).left, boxOf(last).right].map(Math.round)
  await expect
    .poll(() => ends('.day-timeline-times > :first-child', '.day-timeline-times > :last-child'))
    .toEqual(ends('.day-timeline-wanted.first', '.day-timeline-wanted.last'))
})
