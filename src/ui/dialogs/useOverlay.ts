import { createFocusTrap } from 'focus-trap'
import { onBeforeMount, onBeforeUnmount, onBeforeUpdate, watch } from 'vue'
import { useModalStore } from '../modalStore'
import { focusHeading } from '../focusHeading'
import { useToastsMakeWay } from '../toasts/useToastsMakeWay'
import { closeTopOverlay, layers, topLayer, type Layer, type Overlay } from './overlayLayers'

/** The two clicks of a double tap are at most so far apart, in milliseconds and pixels. */
const DOUBLE_TAP = { pause: 500, distance: 20 }
/** A mouse rests between the clicks of a double click. */
const MOUSE_DISTANCE = 5
type Click = Pick<MouseEvent, 'timeStamp' | 'clientX' | 'clientY'>
let lastClick: Click | undefined
/** The last click before an overlay opened or closed. */
let changedBy: Click | undefined
/** A closed overlay that hasn't returned the focus yet. One opening now inherits its openers. */
let leaving: Layer | undefined

/**
 * Makes an element an overlay: the top one traps the focus and handles Escape and outside presses.
 * On closing, the focus returns to where it was.
 */
export function useOverlay(overlay: Overlay) {
  const modal = useModalStore()
  let layer: Layer | undefined
  let opener: Element | null = null

  // Read before the overlay is drawn, since its content may take the focus at once.
  const rememberOpener = () => {
    if (!layer) opener = document.activeElement
  }
  onBeforeMount(rememberOpener)
  onBeforeUpdate(rememberOpener)

  function open(element: HTMLElement) {
    const focused = document.activeElement
    // Within a transition, an overlay is drawn without an update of its component.
    if (focused !== document.body && !element.contains(focused)) opener = focused
    const below = topLayer()
    const opened: Layer = {
      element,
      overlay,
      openers: [...(opener ? [opener] : []), ...((leaving ?? below)?.openers ?? [])],
      trap: createFocusTrap([element, modal.dropdownElement ?? []].flat(), {
        // The document listeners below handle Escape and outside presses for all overlays.
        escapeDeactivates: false,
        allowOutsideClick: true,
        returnFocusOnDeactivate: false,
        // With nothing to focus yet, focus the dialog so that screen readers announce its name.
        fallbackFocus: element.querySelector<HTMLElement>('[role=dialog][tabindex]') ?? element,
        initialFocus: () => {
          if (opened.lastFocused)
            return element.contains(document.activeElement) ? undefined : opened.lastFocused
          const first = overlay.initialFocus?.() ?? '[data-focus-first]'
          if (typeof first !== 'string') return first
          return element.querySelector<HTMLElement>(first) ?? undefined
        },
      }),
    }
    layer = opened
    if (layers.length === 0) listen()
    layers.push(opened)
    changedBy = lastClick
    if (overlay.isDialog) modal.registerModal()
    settle()
  }

  function close() {
    if (!layer) return
    const closed = layer
    layer = undefined
    layers.splice(layers.indexOf(closed), 1)
    changedBy = lastClick
    closed.trap.deactivate()
    if (overlay.isDialog) modal.deregisterModal()
    if (layers.length === 0) stopListening()
    settle()
    // Deferred: an overlay that closes at the same time may remove this one's opener, and the press
    // that closed this one may focus its own target.
    leaving = closed
    setTimeout(() => {
      if (leaving === closed) leaving = undefined
      returnFocus(closed)
    })
  }

  watch(
    [overlay.element, () => overlay.keepsFocus?.()],
    ([element]) => {
      if (layer && layer.element !== element) close()
      if (element && !layer) open(element)
      else settle()
    },
    { flush: 'post', immediate: true },
  )
  onBeforeUnmount(close)
  useToastsMakeWay(() => !!overlay.element())
}

/** Activates the top overlay's focus trap and deactivates the others. */
function settle() {
  const top = topLayer()
  for (const layer of layers) {
    if (!layer.trap.active || (layer === top && keepsFocus(layer))) continue
    const focused = document.activeElement
    if (focused instanceof HTMLElement && layer.element.contains(focused))
      layer.lastFocused = focused
    layer.trap.deactivate()
  }
  if (top && keepsFocus(top)) top.trap.activate()
}

function keepsFocus({ overlay }: Layer) {
  return overlay.keepsFocus?.() ?? true
}

function returnFocus({ element, openers }: Layer) {
  const focused = document.activeElement
  if (topLayer()?.trap.active) return
  if (focused && focused !== document.body && !element.contains(focused)) return
  const opener = openers.find(
    (opener) => opener !== document.body && opener.isConnected && !element.contains(opener),
  )
  if (opener instanceof HTMLElement) opener.focus()
  // The overlay had no opener, or the opener has been removed.
  else focusHeading()
}

function onKeydown(event: KeyboardEvent) {
  // A control inside that uses Escape itself prevents its default action.
  if (event.key !== 'Escape' || event.defaultPrevented || event.repeat || event.isComposing) return
  if (closeTopOverlay()) event.preventDefault()
}

/** Whether a press follows right after the click, in the same place, that changed the overlays. */
export function isDoubleTap({ timeStamp, clientX, clientY, pointerType }: PointerEvent) {
  const distance = pointerType === 'mouse' ? MOUSE_DISTANCE : DOUBLE_TAP.distance
  return (
    !!changedBy &&
    timeStamp - changedBy.timeStamp < DOUBLE_TAP.pause &&
    Math.hypot(clientX - changedBy.clientX, clientY - changedBy.clientY) < distance
  )
}

function onPointerdown(event: PointerEvent) {
  // Otherwise a double click on a menu's button would open the menu and close it again.
  if (isDoubleTap(event)) return
  const top = topLayer()
  const lists = useModalStore().dropdownElement
  const path = event.composedPath()
  if (!top || path.includes(top.element) || (lists && path.includes(lists))) return
  top.overlay.onPressOutside?.()
}

/**
 * Swallows the second click of a double tap if the first one has opened or closed an overlay: it was
 * meant for what is no longer there.
 */
function onClick(event: PointerEvent) {
  const { timeStamp, clientX, clientY, detail, pointerType } = event
  // From the keyboard.
  if (!detail) return
  // Not every phone counts taps.
  if ((detail > 1 || pointerType !== 'mouse') && isDoubleTap(event)) {
    event.preventDefault()
    event.stopPropagation()
    return
  }
  lastClick = { timeStamp, clientX, clientY }
  // A press elsewhere comes between, so the next one at the same point is meant.
  changedBy = undefined
}

// Also while no overlay is open: a double tap may open the first one or close the last one.
document.addEventListener('click', onClick, true)

function listen() {
  document.addEventListener('keydown', onKeydown)
  document.addEventListener('pointerdown', onPointerdown)
}

function stopListening() {
  document.removeEventListener('keydown', onKeydown)
  document.removeEventListener('pointerdown', onPointerdown)
}
