/*
 * Measures reservation cards inside a rendered LaneGrid, to check that text, status and resize
 * handles fit without covering each other. draw mounts a one-lane grid from a list of times and
 * returns find and box, which query the page anew at each call, so that a test can scroll or hover
 * and then measure again.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { h, ref } from 'vue'
import type { CardData } from '@/calendar-cards/cardData'
import { RESERVATION_STATUS_TYPES } from '@/core/codes'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { show } from '@/core/testing'
import { dayClock } from './dayClock'
import GridCard from './GridCard.vue'
import LaneGrid from './LaneGrid.vue'
import type { LaneEvent } from './lanes'

const day = new Date(2026, 5, 9)
const reservation = toTrackedReservation({ startdate: day, enddate: day })
const card = ref<CardData>({
  line1: 'Review',
  line2: '10:00 - 11:00',
  line3: 'Ada',
  line4: '@Anchor',
  statusBar: '',
  bgcolor: '#FFBB56',
  color: '#323642',
  status: 'Tentative',
  statusType: RESERVATION_STATUS_TYPES.TENTATIVE,
  reservationstatustypes: RESERVATION_STATUS_TYPES,
})

/** One lane from midnight, with events given as start, end and preparation minutes. */
async function draw(
  times: [start: number, end: number, before?: number][],
  { isDraft = false, rows = false } = {},
) {
  await page.viewport(600, 600)
  const events = times.map(([start, end, before = 0]): LaneEvent => {
    // The start serves as the key, so each event in one call needs a start of its own.
    return { key: `${start}`, lane: 1, start, end, before, after: 0 }
  })
  const grid = {
    lanes: [{ id: 1, name: 'Anchor', state: 'ready' as const, closed: [] }],
    eventsOf: () => events,
    rows,
    hours: [0, 1440] as const,
    step: 15,
    clock: dayClock(day, 'UTC'),
    zones: [{ iana: 'UTC', name: 'UTC', title: 'UTC' }],
    now: -1,
    label: 'Scheduler',
    isMovable: () => true,
    isFaint: () => false,
    refuse: () => '',
    describe: () => '',
  }
  const event = () => h(GridCard, { reservation, card, rows, isDraft })
  const shown = await show({
    render: () => h('div', { style: 'block-size: 500px' }, [h(LaneGrid, grid, { event })]),
  })
  const find = (selector: string) => shown.element().querySelector(selector) as HTMLElement
  // The card may appear only after mounting, and find would return null until then, despite its
  // cast.
  await expect.poll(() => find('.calendar-card')).not.toBeNull()
  return { find, box: (selector: string) => find(selector).getBoundingClientRect() }
}

test.for([30, 45, 70, 120])('the status never covers the text of %i minutes', async (length) => {
  const { find, box } = await draw([[0, length]])
  // Checked at the top and again after scrolling towards the event's end, where the text could
  // meet the status; the half pixel allows for fractional layout.
  for (const top of [0, length]) {
    find('.lane-grid').scrollTo({ top })
    expect(box('.calendar-card-text').bottom).toBeLessThanOrEqual(box('.status').top + 0.5)
    expect(box('.status').bottom).toBeLessThanOrEqual(box('.calendar-card').bottom + 0.5)
  }
})

test.for([
  { sharing: 1, lines: 3 },
  { sharing: 2, lines: 1 },
])('$sharing in a row: $lines whole lines and the status', async ({ sharing, lines }) => {
  // Starts of 0 and 1 keep the keys apart, while both events run until 120 and so have to share
  // the room.
  const times = Array.from({ length: sharing }, (_, start): [number, number] => [start, 120])
  const { box } = await draw(times, { rows: true })
  // A line is 16 pixels high, so three lines must measure exactly 48, with no line cut in part.
  expect(box('.calendar-card-text').height).toBe(lines * 16)
  expect(box('.status').bottom).toBeLessThanOrEqual(box('.calendar-card').bottom)
})

test('a draft of 15 minutes has room for its line, also between its handles', async () => {
  const { find, box } = await draw([[60, 75]], { isDraft: true })
  const text = box('.calendar-card-text')
  expect(text.height).toBe(16)
  expect(find('.calendar-card').clientHeight).toBe(16)
  // The text was measured before hovering; the handles that appear now must lie wholly above and
  // below it.
  await page.elementLocator(find('.lane-event')).hover()
  await expect.poll(() => find('.lane-handle')).not.toBeNull()
  expect(box('[data-edge=start]').bottom).toBeLessThanOrEqual(text.top)
  expect(box('[data-edge=end]').top).toBeGreaterThanOrEqual(text.bottom)
})

test('the next reservation’s preparation time lies under a card', async () => {
  const { find, box } = await draw([
    [60, 120],
    [120, 180, 30],
  ])
  // The second event's 30 minutes of preparation reach from 90 to 120, into the first event's 60
  // to 120. A point inside that strip must hit the first event, which is also the first
  // .lane-event in the page.
  const { left, top } = box('.lane-work')
  expect(document.elementFromPoint(left + 20, top + 10)?.closest('[data-key]')).toBe(
    find('.lane-event'),
  )
})
