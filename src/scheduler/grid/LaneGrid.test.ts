/*
 * Drives a rendered LaneGrid in a browser by pointer and keys, and checks what it emits, announces
 * and keeps in the page. draw mounts it with default props and collects choose, change, open and
 * menu events in told, in their order; at turns a lane and a minute into the pixels to press. No
 * test applies an emitted change, so an event stays where eventsOf puts it until a test replaces
 * that prop.
 */
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, reactive, ref } from 'vue'
import { expectAccessible, show } from '@/core/testing'
import { useOverlay } from '@/ui/dialogs/useOverlay'
import { dayClock } from './dayClock'
import LaneGrid from './LaneGrid.vue'
import type { Draft, Lane, LaneEvent } from './lanes'

const HOUR = 60
const lanes: Lane[] = ['Anchor', 'Beacon', 'Compass', 'Dory', 'Ebb', 'Fjord'].map(
  (name, index) => ({
    id: index + 1,
    name,
    state: 'ready',
    closed: [],
  }),
)

/**
 * The key joins lane and start, such as '1 600', so two events of one lane need different starts
 * or a key passed in more.
 */
function event(lane: number, start: number, end: number, more: Partial<LaneEvent> = {}): LaneEvent {
  return { key: `${lane} ${start}`, lane, start, end, before: 0, after: 0, ...more }
}

const review = [event(1, 10 * HOUR, 11 * HOUR)]
const none: LaneEvent[] = []

/** Renders 8:00 to 18:00 with one event in the first lane, and records the emitted events. */
async function draw(more: object = {}, dir = 'ltr') {
  const told: [string, unknown][] = []
  const tell = (name: string) => (what: unknown) => told.push([name, what])
  // Reactive, so that a test can replace a prop such as eventsOf or rows after mounting and the
  // render function below runs again.
  const given = reactive({
    lanes,
    eventsOf: (lane: number) => (lane === 1 ? review : none),
    rows: false,
    hours: [8 * HOUR, 18 * HOUR] as const,
    step: 15,
    now: -1,
    label: 'Scheduler',
    isMovable: () => true,
    isFaint: () => false,
    // Lane 3 refuses every draft; the tests use it as the target that must emit nothing.
    refuse: ({ lane }: Draft) => (lane === 3 ? 'Already booked' : ''),
    describe: ({ lane, start, end }: Draft) => `${lane} from ${start} to ${end}`,
    onChoose: tell('choose'),
    onChange: tell('change'),
    onOpen: tell('open'),
    onMenu: tell('menu'),
    ...more,
  })
  const clock = dayClock(new Date(2026, 5, 9), 'UTC')
  const zones = [{ iana: 'UTC', name: 'UTC', title: 'UTC' }]
  const slots = {
    head: ({ lane }: { lane: Lane }) => lane.name,
    event: () => 'Review',
    failed: () => h('button', 'Try again'),
  }
  const shown = await show({
    render: () =>
      h('div', { dir, style: 'block-size: 600px' }, [
        h(LaneGrid, { ...given, clock, zones }, slots),
      ]),
  })
  await expect.poll(() => shown.element().querySelector('.lane')).not.toBeNull()
  const body = page.elementLocator(shown.element().querySelector('.lane-body') as Element)
  const cells = page.getByRole('application')
  return { told, given, shown, body, cells }
}

/** A cell's pixel position in the column view. */
function at(lane: number, minute: number) {
  // A lane is 200 pixels wide and a minute 1.2 high, counted from 8:00. Lane 2 at 720 gives x =
  // 300 and y = 240 * 1.2 + 4 = 292; the extra 4 pixels land inside the 18-pixel cell instead of
  // on its edge.
  return { x: (lane - 0.5) * 200, y: (minute - 8 * HOUR) * 1.2 + 4 }
}

beforeEach(() => page.viewport(1000, 700))

test('pulling over free time chooses it, in either direction', async () => {
  const { told, body, shown } = await draw()
  await expectAccessible(shown)
  const [from, to] = [at(2, 12 * HOUR), at(2, 13 * HOUR)]
  const pull = (sourcePosition: typeof from, targetPosition: typeof to) =>
    userEvent.dragAndDrop(body, body, { sourcePosition, targetPosition })
  await pull(from, to)
  await pull(to, from)
  // Both end cells count: the span runs from the cell at 720 through the one at 780, which ends at
  // 795. Pulling backwards gives the same.
  const draft = { kind: 'choose', lane: 2, start: 720, end: 795 }
  expect(told).toEqual([
    ['choose', expect.objectContaining(draft)],
    ['choose', expect.objectContaining(draft)],
  ])
  await pull(at(3, 600), at(3, 660))
  expect(told).toHaveLength(2)
})

test('an event that has gone is no longer pointed at', async () => {
  const pointed: unknown[] = []
  const { given } = await draw({ onPoint: (found?: LaneEvent) => pointed.push(found?.key) })
  await page.getByRole('button', { name: 'Review' }).hover()
  await expect.poll(() => pointed).toEqual(['1 600'])
  // Removing the event under a resting pointer must report undefined, though the pointer itself
  // doesn't move.
  given.eventsOf = () => none
  await expect.poll(() => pointed).toEqual(['1 600', undefined])
})

test('an event goes where it is put, and one press opens it', async () => {
  const { told, body } = await draw()
  // The event is grabbed 15 minutes after its start, and that distance is kept: dropped at 735, it
  // starts at 720 and still lasts an hour.
  const [grab, there] = [at(1, 615), at(2, 735)]
  await userEvent.dragAndDrop(body, body, { sourcePosition: grab, targetPosition: there })
  expect(told).toEqual([['change', expect.objectContaining({ lane: 2, start: 720, end: 780 })]])
  await page.getByRole('button', { name: 'Review' }).click()
  expect(told[1]?.[0]).toBe('open')
  // The first change wasn't applied, so the event can be grabbed at the same spot. Lane 3 refuses
  // it, and the drop must not count as a press either.
  await userEvent.dragAndDrop(body, body, { sourcePosition: grab, targetPosition: at(3, 735) })
  expect(told).toHaveLength(2)
})

test('only the pulled end changes, and an end beyond the shown hours can’t be pulled', async () => {
  const long = [event(1, 6 * HOUR, 9 * HOUR)]
  const { told, body } = await draw({ eventsOf: (lane: number) => (lane === 1 ? long : none) })
  const card = page.getByRole('button', { name: 'Review' })
  await card.hover()
  const handles = () => card.element().querySelectorAll('[data-edge]')
  // The event starts at 6:00, before the first shown hour, so only its end has a handle.
  await expect.poll(() => handles().length).toBe(1)
  const [end] = handles()
  await userEvent.dragAndDrop(page.elementLocator(end as Element), body, {
    targetPosition: at(1, 600),
  })
  expect(told).toEqual([['change', expect.objectContaining({ start: 360, end: 600 })]])
})

test('all of it can be done by keys, and is said', async () => {
  const { told, cells } = await draw()
  cells.element().focus()
  const said = page.getByRole('status')
  await expect.element(said).toHaveTextContent('1 from 480 to 495')
  // Right goes to lane 2, down to 495, and Shift with down extends the end from 510 to 525.
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{Shift>}{ArrowDown}{/Shift}')
  await expect.element(said).toHaveTextContent('2 from 495 to 525')
  await userEvent.keyboard('{Enter}{ArrowLeft}{Tab}')
  expect(told).toEqual([['choose', expect.objectContaining({ lane: 2, start: 495, end: 525 })]])
  await expect.element(page.getByRole('button', { name: 'Review' })).toHaveFocus()

  // With Alt the arrows move the focused event: two lanes to the right is the refusing lane 3,
  // where Enter emits nothing. Escape drops that draft.
  await userEvent.keyboard('{Alt>}{ArrowRight}{ArrowRight}{/Alt}')
  await expect.element(said).toHaveTextContent('3 from 600 to 660. Already booked')
  await userEvent.keyboard('{Enter}{Escape}')
  expect(told).toHaveLength(1)
  // The new draft starts from lane 1 at 600 again: down moves it to 615 until 675, then Shift with
  // down moves just the end to 690.
  await userEvent.keyboard('{Alt>}{ArrowDown}{Shift>}{ArrowDown}{/Shift}{/Alt}{Enter}')
  expect(told[1]).toEqual(['change', expect.objectContaining({ lane: 1, start: 615, end: 690 })])
})

test('a press that closes a menu does nothing else, and the next one counts', async () => {
  const { told, body } = await draw()
  const menu = ref<HTMLElement | null>(null)
  const isOpen = ref(true)
  await show({
    setup() {
      useOverlay({ element: () => menu.value, onPressOutside: () => (isOpen.value = false) })
      return () => isOpen.value && h('button', { ref: menu }, 'Copy')
    },
  })
  // This press lands on a free cell and would choose it if no menu were open, as the same press
  // does below.
  await body.click({ position: at(2, 12 * HOUR) })
  expect(isOpen.value).toBe(false)
  expect(told).toEqual([])
  await body.click({ position: at(2, 12 * HOUR) })
  expect(told).toEqual([['choose', expect.objectContaining({ lane: 2, start: 720 })]])
})

test('the menu key is about the cell that the arrows have reached', async () => {
  const { told, cells } = await draw()
  cells.element().focus()
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowDown}{ContextMenu}')
  const reached = expect.objectContaining({ lane: 2, start: 8.5 * HOUR })
  await expect.poll(() => told).toEqual([['menu', reached]])
})

test('from right to left the first lane is at the right, and arrows follow the eye', async () => {
  const { cells, given } = await draw({}, 'rtl')
  await expect.element(page.getByText('Beacon')).toBeVisible()
  const [first, second] = ['Anchor', 'Beacon'].map((name) =>
    page.getByText(name).element().getBoundingClientRect(),
  )
  expect(first?.left).toBeGreaterThan(second?.left ?? 0)
  cells.element().focus()
  await userEvent.keyboard('{ArrowLeft}')
  const said = page.getByRole('status')
  await expect.element(said).toHaveTextContent('2 from 480')
  // With rows, time runs horizontally, so the same key now goes to the next step, 495, instead of
  // the next lane.
  given.rows = true
  await userEvent.keyboard('{ArrowLeft}')
  await expect.element(said).toHaveTextContent('2 from 495')
})

test('whatever scrolls away stays as long as it has the focus', async () => {
  const many = Array.from({ length: 40 }, (_, index) => ({
    ...lanes[0],
    id: index + 1,
    name: `Room ${index}`,
  }))
  const ranges: number[][] = []
  const { shown } = await draw({ lanes: many, onRange: (ids: number[]) => ranges.push(ids) })
  await expect.poll(() => ranges[0]?.length).toBeGreaterThan(4)
  const review = page.getByRole('button', { name: 'Review' })
  review.element().focus()
  const scroller = shown.element().querySelector('.lane-grid')
  // At 200 pixels a lane, 4000 skips 20 lanes. 'Room 21' has the id 22, since names count from 0
  // and ids from 1.
  scroller?.scrollTo({ left: 4000 })
  await expect.element(page.getByText('Room 21')).toBeVisible()
  expect(page.getByText('Room 5', { exact: true }).query()).toBeNull()
  await expect.element(review).toHaveFocus()
  await expect.poll(() => ranges.at(-1)).toContain(22)
})

test('a lane that isn’t loaded says so, and nothing can be chosen there', async () => {
  const unread = lanes.map((lane) => ({ ...lane, state: 'failed' as const }))
  const { told, body } = await draw({ lanes: unread })
  await page.getByRole('button', { name: 'Try again' }).first().click()
  await body.click({ position: at(2, 700) })
  expect(told).toEqual([])
  // eventsOf still gives the first lane its event, yet a lane that failed to load must not draw
  // it.
  expect(page.getByRole('button', { name: 'Review' }).query()).toBeNull()
})
