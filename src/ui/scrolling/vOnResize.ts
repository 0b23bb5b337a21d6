import type { Directive } from 'vue'

type Handler = (element: HTMLElement) => void

interface ResizeOptions {
  handler: Handler
  /** Waits until the size has settled before calling the handler. Defaults to true. */
  useDebounce?: boolean
  /** Milliseconds. */
  debounceTime?: number
}

const attached = new WeakMap<HTMLElement, { options: ResizeOptions; stop: () => void }>()

function read(value: Handler | ResizeOptions): ResizeOptions {
  return typeof value === 'function' ? { handler: value } : value
}

/** Calls the handler after mounting and whenever the element's size changes. */
export const vOnResize: Directive<HTMLElement, Handler | ResizeOptions> = {
  mounted(element, { value }) {
    let timer: ReturnType<typeof setTimeout>
    const observer = new ResizeObserver(() => {
      const { handler, useDebounce = true, debounceTime = 200 } = state.options
      clearTimeout(timer)
      if (useDebounce) timer = setTimeout(() => state.options.handler(element), debounceTime)
      else handler(element)
    })
    const state = {
      options: read(value),
      stop() {
        observer.disconnect()
        clearTimeout(timer)
      },
    }
    attached.set(element, state)
    observer.observe(element)
  },
  updated(element, { value }) {
    const state = attached.get(element)
    if (state) state.options = read(value)
  },
  beforeUnmount: (element) => attached.get(element)?.stop(),
}
