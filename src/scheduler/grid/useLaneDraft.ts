import { useEventListener } from '@vueuse/core'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { Draft, Lane, LaneEvent, MenuRequest, Span } from './lanes'
import { topLayer } from '@/ui/dialogs/overlayLayers'
import { isMirrored } from '@/ui/isMirrored'

interface Handled<Event extends LaneEvent> {
  scroller: () => HTMLElement | null
  /** The lanes' container. */
  body: () => HTMLElement | null
  /** The element that has the focus during keyboard navigation of the cells. */
  cells: () => HTMLElement | null
  rows: () => boolean
  lanes: () => readonly Lane[]
  hours: () => Span
  step: () => number
  eventOf: (key: string) => Event | undefined
  /** Whether it may be moved or resized. */
  isMovable: (event: Event) => boolean
  /** The reason why a draft is invalid; empty when it is valid. */
  refuse: (draft: Draft<Event>) => string
  sizes: () => { lane: number; hour: number; head: number; axis: number }
  reveal: (lane?: number, span?: Span) => void
  onDraft: (draft: Draft<Event>) => void
  onOpen: (event: Event) => void
  onMenu: (request: MenuRequest<Event>) => void
}

const HOLD = 300
/** How many pixels a pointer may move before a press becomes a drag. */
const SLACK = { mouse: 4, touch: 10 }
/** The distance from the edge, in pixels, at which a drag starts to scroll. */
const EDGE = 40

/**
 * Selecting free time, and moving and resizing events. Mouse, touch and keyboard all edit one
 * draft, kept apart from the events, which may change meanwhile.
 */
export function useLaneDraft<Event extends LaneEvent>(props: Handled<Event>) {
  const draft = shallowRef<Draft<Event>>()
  const refusal = computed(() => (draft.value ? props.refuse(draft.value) : ''))
  /** A refused draft is animating back to its origin. */
  const isReturning = ref(false)
  /** The keyboard cursor. */
  const cursor = shallowRef<{ lane: number; minute: number }>()
  /** The cell under the mouse. */
  const pointed = shallowRef<{ lane: number; minute: number }>()
  /** The key of the long-pressed event, which shows its handles. */
  const held = ref<string>()

  /** The pointer that changes the draft. */
  let pointer: { x: number; y: number; grab: number; anchor: number } | undefined
  /** A press that may become a drag or a long press. */
  let press: { x: number; y: number; slack: number; begin?: () => void } | undefined
  let holding: MenuRequest<Event> | undefined
  let holdTimer = 0
  let returnTimer = 0
  let frame = 0
  let isTouch = false
  /** Set to ignore the click that follows a drag. */
  let wasDragged = false

  const down = (minute: number) => Math.floor(minute / props.step()) * props.step()
  const lengthOf = ({ start, end }: { start: number; end: number }) => end - start

  function pointAt(x: number, y: number) {
    const body = props.body()
    if (!body) return undefined
    const box = body.getBoundingClientRect()
    const fromStart = isMirrored(body) ? box.right - x : x - box.left
    const fromTop = y - box.top
    const [across, along] = props.rows() ? [fromTop, fromStart] : [fromStart, fromTop]
    const { lane, hour } = props.sizes()
    const [from, to] = props.hours()
    const minute = Math.min(to - 1, Math.max(from, from + (along / hour) * 60))
    const index = Math.floor(across / lane)
    return { index, lane: props.lanes()[index], minute }
  }

  /** Shifts a span into the shown hours. An event that already exceeds them may keep doing so. */
  function within({ start, end }: { start: number; end: number }, event: Event): Span {
    const [from, to] = props.hours()
    const shift =
      Math.max(0, Math.min(from, event.start) - start) - Math.max(0, end - Math.max(to, event.end))
    return [start + shift, end + shift]
  }

  function snapped(event: Event, edge: 'start' | 'end', minute: number) {
    const step = props.step()
    // An edge between two slots keeps its time until it is moved by half a slot.
    if (Math.abs(minute - event[edge]) < step / 2) return event[edge]
    return Math.round(minute / step) * step
  }

  function follow() {
    const now = draft.value
    const at = pointer && pointAt(pointer.x, pointer.y)
    if (!now || !pointer || !at) return
    const { event, kind } = now
    const step = props.step()
    let next = now
    if (kind === 'choose') {
      const minute = down(at.minute)
      const start = Math.min(pointer.anchor, minute)
      const end = Math.max(pointer.anchor, minute) + step
      next = { ...now, start, end }
    } else if (event && kind === 'move') {
      const start = snapped(event, 'start', at.minute - pointer.grab)
      const [first, last] = within({ start, end: start + lengthOf(event) }, event)
      next = { ...now, start: first, end: last, lane: at.lane?.id ?? now.lane }
    } else if (event && kind === 'start') {
      next = { ...now, start: Math.min(snapped(event, 'start', at.minute), event.end - step) }
    } else if (event) {
      next = { ...now, end: Math.max(snapped(event, 'end', at.minute + 1), event.start + step) }
    }
    if (next.start !== now.start || next.end !== now.end || next.lane !== now.lane)
      draft.value = next
  }

  function begin(kind: Draft['kind'], x: number, y: number, id: number, event?: Event) {
    const at = pointAt(x, y)
    const body = props.body()
    if (!at || !body) return
    const minute = down(at.minute)
    pointer = { x, y, anchor: minute, grab: event ? at.minute - event.start : 0 }
    pointed.value = undefined
    isReturning.value = false
    if (event) draft.value = { kind, event, lane: event.lane, start: event.start, end: event.end }
    else if (at.lane) {
      draft.value = { kind, lane: at.lane.id, start: minute, end: minute + props.step() }
    }
    // Capture on the body: the event's element may be removed during the drag.
    body.setPointerCapture(id)
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(scrollAtEdge)
  }

  function scrollAtEdge() {
    const scroller = props.scroller()
    if (!pointer || !scroller) return
    const box = scroller.getBoundingClientRect()
    const { head, axis } = props.sizes()
    const [beside, above] = props.rows() ? [head, axis] : [axis, head]
    const isRtl = isMirrored(scroller)
    const x = pull(pointer.x, box.left + (isRtl ? 0 : beside), box.right - (isRtl ? beside : 0))
    const y = pull(pointer.y, box.top + above, box.bottom)
    // Only a move can change lanes, so other drags scroll along the time axis only.
    const isBound = draft.value?.kind !== 'move'
    const left = isBound && !props.rows() ? 0 : x
    const top = isBound && props.rows() ? 0 : y
    if (left || top) {
      scroller.scrollBy(left / 3, top / 3)
      follow()
    }
    frame = requestAnimationFrame(scrollAtEdge)
  }

  /** The last input came from the keyboard. */
  let isOnKeys = false

  function onPointerDown(event: PointerEvent) {
    isOnKeys = false
    wasDragged = false
    if (event.button || draft.value || !(event.target instanceof Element)) return
    // Notices in a lane handle their own clicks.
    if (event.target.closest('[data-own]')) return
    const { clientX: x, clientY: y, pointerId } = event
    const at = pointAt(x, y)
    if (!at?.lane || at.lane.state !== 'ready') return
    isTouch = event.pointerType !== 'mouse'
    const target = eventAt(event.target)
    if (!target) {
      // The default action would move the focus away from the cells.
      event.preventDefault()
      props.cells()?.focus({ preventScroll: true })
      cursor.value = { lane: at.lane.id, minute: down(at.minute) }
    }
    const edge = event.target.closest<HTMLElement>('[data-edge]')?.dataset.edge
    // This press only closes the menu.
    if (topLayer() && !edge) return void (wasDragged = true)
    const kind = edge === 'start' || edge === 'end' ? edge : target ? 'move' : 'choose'
    const isMovable = !target || props.isMovable(target)
    const start = () => begin(kind, x, y, pointerId, target)
    if (target?.key !== held.value) held.value = undefined

    // Handles drag without a long press: on touch, one was already needed to show them.
    if (target && kind !== 'move') return start()
    if (!isTouch) {
      if (!target) start()
      else if (isMovable) press = { x, y, slack: SLACK.mouse, begin: start }
      return
    }
    press = { x, y, slack: SLACK.touch }
    const { lane } = at
    holdTimer = window.setTimeout(() => {
      press = undefined
      const minute = down(at.minute)
      const span = target ?? { start: minute, end: minute + props.step() }
      holding = { event: target, lane: lane.id, start: span.start, end: span.end, x, y }
      held.value = target?.key
      if (isMovable) start()
      navigator.vibrate?.(10)
    }, HOLD)
  }

  function onPointerMove(event: PointerEvent) {
    const { clientX: x, clientY: y } = event
    if (press && Math.hypot(x - press.x, y - press.y) > press.slack) {
      clearTimeout(holdTimer)
      const { begin: start } = press
      press = undefined
      start?.()
    }
    if (holding && Math.hypot(x - holding.x, y - holding.y) > SLACK.touch) holding = undefined
    if (pointer && !holding) {
      pointer = { ...pointer, x, y }
      follow()
    } else if (!pointer && event.pointerType === 'mouse') point(event)
  }

  function point(event: PointerEvent) {
    const at = pointAt(event.clientX, event.clientY)
    const isFree =
      event.target instanceof Element &&
      !event.target.closest('[data-key], [data-own]') &&
      at?.lane?.state === 'ready'
    const next = isFree && at.lane ? { lane: at.lane.id, minute: down(at.minute) } : undefined
    const now = pointed.value
    if (next?.lane !== now?.lane || next?.minute !== now?.minute) pointed.value = next
  }

  function onPointerUp() {
    press = undefined
    clearTimeout(holdTimer)
    const request = holding
    if (request) {
      drop()
      wasDragged = true
      props.onMenu(request)
    } else if (pointer) {
      wasDragged = true
      finish()
    }
  }

  function onClick(event: MouseEvent) {
    const isAfterDrag = wasDragged
    wasDragged = false
    if (isAfterDrag || !(event.target instanceof Element)) return
    if (event.target.closest('[data-own]')) return
    const target = eventAt(event.target)
    if (target) return props.onOpen(target)
    // A mouse has already selected the cell on `pointerdown`.
    const at = pointAt(event.clientX, event.clientY)
    if (!isTouch || at?.lane?.state !== 'ready') return
    const start = down(at.minute)
    commit({ kind: 'choose', lane: at.lane.id, start, end: start + props.step() })
  }

  function onContextMenu(event: MouseEvent) {
    if (!(event.target instanceof Element) || event.target.closest('[data-own]')) return
    event.preventDefault()
    // On touch, the menu opens on `pointerup`.
    if (isTouch && (holding || press || pointer)) return
    // For the menu key, browsers report whatever covers the 1 px focus element: use the cursor
    // instead.
    const isByKey = isOnKeys && document.activeElement === props.cells()
    const target = isByKey ? undefined : eventAt(event.target)
    const at = isByKey ? undefined : pointAt(event.clientX, event.clientY)
    const cell = at?.lane ? { lane: at.lane.id, minute: down(at.minute) } : cursor.value
    if (target) {
      const { clientX: x, clientY: y } = event
      const { lane, start, end } = target
      props.onMenu({ event: target, lane, start, end, x, y })
    } else if (cell && props.lanes().find(({ id }) => id === cell.lane)?.state === 'ready') {
      const { x, y } = at ? { x: event.clientX, y: event.clientY } : placeOf(cell)
      const { lane, minute } = cell
      props.onMenu({ lane, start: minute, end: minute + props.step(), x, y })
    }
  }

  /** A cell's viewport coordinates. */
  function placeOf({ lane, minute }: { lane: number; minute: number }) {
    const body = props.body()
    const box = body?.getBoundingClientRect() ?? new DOMRect()
    const { lane: size, hour } = props.sizes()
    const across = (props.lanes().findIndex(({ id }) => id === lane) + 0.5) * size
    const along = ((minute - props.hours()[0]) / 60) * hour
    const [x, y] = props.rows() ? [along, across] : [across, along]
    return { x: body && isMirrored(body) ? box.right - x : box.left + x, y: box.top + y }
  }

  function eventAt(target: Element) {
    const key = target.closest<HTMLElement>('[data-key]')?.dataset.key
    return key === undefined ? undefined : props.eventOf(key)
  }

  function finish() {
    const now = draft.value
    const isRefused = !!refusal.value
    endGesture()
    if (!now) return
    if (isRefused && now.event) return slideBack(now.event)
    draft.value = undefined
    if (!isRefused) commit(now)
  }

  function commit(made: Draft<Event>) {
    const { event, lane, start, end } = made
    if (props.refuse(made)) return
    if (event?.lane === lane && event.start === start && event.end === end) return
    props.onDraft(made)
  }

  function slideBack(event: Event) {
    const { lane, start, end } = event
    isReturning.value = true
    draft.value = { kind: 'move', event, lane, start, end }
    clearTimeout(returnTimer)
    returnTimer = window.setTimeout(() => {
      if (isReturning.value) drop()
    }, 250)
  }

  function endGesture() {
    cancelAnimationFrame(frame)
    clearTimeout(holdTimer)
    pointer = undefined
    press = undefined
    holding = undefined
  }

  function drop() {
    endGesture()
    isReturning.value = false
    draft.value = undefined
  }

  function onKeyDown(event: KeyboardEvent) {
    isOnKeys = true
    if (!(event.target instanceof HTMLElement) || event.target.closest('[data-own]')) return
    const target = eventAt(event.target)
    if (event.key === 'Escape' && (draft.value || pointer)) {
      event.preventDefault()
      event.stopPropagation()
      wasDragged = !!pointer
      return drop()
    }
    if (event.key === 'Enter' || event.key === ' ') {
      event.preventDefault()
      if (draft.value) return refusal.value ? undefined : finish()
      if (target) return props.onOpen(target)
      const cell = cursor.value
      if (cell) commit(cellDraft(cell))
      return
    }
    const way = directions[event.key]
    const body = props.body()
    if (!way || !body || pointer) return
    const [x, y] = [isMirrored(body) ? -way[0] : way[0], way[1]]
    const [across, along] = props.rows() ? [y, x] : [x, y]
    if (target && event.altKey) {
      event.preventDefault()
      if (props.isMovable(target)) shift(target, across, along, event.shiftKey)
    } else if (!target && !event.altKey) {
      event.preventDefault()
      if (event.shiftKey) stretch(along)
      else step(across, along)
    }
  }

  function cellDraft({ lane, minute }: { lane: number; minute: number }): Draft<Event> {
    return { kind: 'choose', lane, start: minute, end: minute + props.step() }
  }

  function laneBeside(id: number, by: number) {
    const lanes = props.lanes()
    const index = lanes.findIndex((lane) => lane.id === id) + by
    return lanes[Math.max(0, Math.min(lanes.length - 1, index))]?.id ?? id
  }

  function show({ lane, start, end }: Draft) {
    props.reveal(
      props.lanes().findIndex(({ id }) => id === lane),
      [start, end],
    )
  }

  /** Moves or resizes an event by keyboard. */
  function shift(event: Event, across: number, along: number, isStretched: boolean) {
    const now = draft.value ?? { ...event, event, kind: isStretched ? 'end' : 'move' }
    const by = along * props.step()
    const { lane, start, end } = now
    isReturning.value = false
    if (isStretched) {
      const last = Math.min(Math.max(props.hours()[1], event.end), end + by)
      draft.value = {
        kind: now.kind === 'move' ? 'move' : 'end',
        event,
        lane,
        start,
        end: Math.max(last, start + props.step()),
      }
    } else {
      const [first, last] = within({ start: start + by, end: end + by }, event)
      draft.value = { kind: 'move', event, lane: laneBeside(lane, across), start: first, end: last }
    }
    show(draft.value)
  }

  /** Extends the selection by keyboard. */
  function stretch(along: number) {
    const cell = cursor.value
    if (!cell) return
    const now = draft.value ?? cellDraft(cell)
    const { minute } = cell
    const step = props.step()
    const [from, to] = props.hours()
    // The selection always includes its first cell.
    const reach = now.start < minute ? now.start : now.end - step
    const next = Math.max(from, Math.min(to - step, reach + along * step))
    const start = Math.min(minute, next)
    draft.value = { ...now, start, end: Math.max(minute, next) + step }
    props.reveal(undefined, [next, next + step])
  }

  function step(across: number, along: number) {
    drop()
    const cell = cursor.value
    if (!cell) return
    const size = props.step()
    const [from, to] = props.hours()
    const minute = Math.max(down(from), Math.min(to - size, cell.minute + along * size))
    cursor.value = { lane: laneBeside(cell.lane, across), minute }
    show(cellDraft(cursor.value))
  }

  /** A keyboard draft is cancelled on blur. */
  function onFocusOut() {
    if (draft.value && !pointer && !isReturning.value) drop()
  }

  // After a long press, the finger drags instead of scrolling the page.
  useEventListener(
    props.body,
    'touchmove',
    (event: TouchEvent) => {
      if ((pointer || holding) && event.cancelable) event.preventDefault()
    },
    { passive: false },
  )
  // Suppress the click, which would hit the menu that has just opened.
  useEventListener(
    props.body,
    'touchend',
    (event: TouchEvent) => {
      if (wasDragged && event.cancelable) event.preventDefault()
    },
    { passive: false },
  )
  onScopeDispose(() => {
    endGesture()
    clearTimeout(returnTimer)
  })

  return {
    draft,
    refusal,
    isReturning,
    cursor,
    pointed,
    held,
    on: {
      pointerdown: onPointerDown,
      pointermove: onPointerMove,
      pointerup: onPointerUp,
      pointercancel: drop,
      pointerleave: () => (pointed.value = undefined),
      click: onClick,
      contextmenu: onContextMenu,
      keydown: onKeyDown,
      focusout: onFocusOut,
    },
  }
}

const directions: Partial<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** How far the pointer is inside the auto-scroll zone; negative at the start edge. */
function pull(at: number, start: number, end: number) {
  if (at < start + EDGE) return at - start - EDGE
  return at > end - EDGE ? at - end + EDGE : 0
}
