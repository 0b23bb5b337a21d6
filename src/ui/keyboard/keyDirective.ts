import type { Directive } from 'vue'

export interface KeyOptions {
  /** The `event.key` values to handle. Defaults to Space and Enter. */
  keys?: readonly string[]
  /** Without it the element is clicked. */
  handler?: (event: KeyboardEvent) => void
  /** Listens on the window, so that the keys work wherever the focus is. */
  useWindow?: boolean
}

const defaultKeys = [' ', 'Enter']

/** Makes the directive that acts when a key goes down, or when it comes up again. */
export function keyDirective(
  moment: 'keydown' | 'keyup',
): Directive<HTMLElement, KeyOptions | undefined> {
  const attached = new WeakMap<HTMLElement, { options: KeyOptions; stop: () => void }>()

  function start(element: HTMLElement, options: KeyOptions) {
    const target: EventTarget = options.useWindow ? window : element
    const pressed = new Map<string, KeyboardEvent>()
    const state = { options, stop }

    function press(event: Event) {
      if (event instanceof KeyboardEvent) pressed.set(event.key, event)
    }

    function act(event: Event) {
      if (!(event instanceof KeyboardEvent)) return
      const down = pressed.get(event.key)
      pressed.delete(event.key)
      const { keys = defaultKeys, handler } = state.options
      // Ignore a key that went down elsewhere, such as on the button that opened this element.
      if (!down || !keys.includes(event.key)) return
      if (handler) handler(event)
      else if (!actsByItself(event)) click(event)
      else if (event.target === element) clickInstead(event, down)
    }

    function click(event: Event) {
      // Otherwise the key would also press what the click gives the focus to.
      event.preventDefault()
      element.click()
    }

    /** Makes sure that a key press on a native button gives one click, ours or the browser's. */
    function clickInstead(event: KeyboardEvent, down: KeyboardEvent) {
      if (moment === 'keyup' && !down.defaultPrevented) return
      // Some browsers click at the release of Space even so.
      if (moment === 'keydown')
        element.addEventListener('keyup', (up) => up.preventDefault(), { once: true })
      click(event)
    }

    function stop() {
      target.removeEventListener('keydown', press, true)
      target.removeEventListener(moment, act)
    }

    target.addEventListener('keydown', press, true)
    target.addEventListener(moment, act)
    attached.set(element, state)
  }

  return {
    mounted: (element, { value }) => start(element, value ?? {}),
    updated(element, { value }) {
      const state = attached.get(element)
      if (state) state.options = value ?? {}
    },
    beforeUnmount: (element) => attached.get(element)?.stop(),
  }
}

/** Whether the browser handles this key natively on the focused element. */
function actsByItself({ key, target }: KeyboardEvent) {
  if (!(target instanceof Element)) return false
  if (key === ' ') return target.matches('button, summary, input, select, textarea')
  return key === 'Enter' && target.matches('a[href], button, summary, textarea')
}
