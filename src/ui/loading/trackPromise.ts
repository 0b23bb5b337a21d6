/*
 * Gives a template a reactive object to read in place of a promise. Each promise has one state in
 * a weak map, so asking again during a render neither starts over nor adds handlers.
 */
import { shallowReactive } from 'vue'

/** The reactive state of a promise, for templates. */
export interface PromiseState<Value> {
  /**
   * Exactly one of the three flags is true at a time.
   */
  readonly isLoading: boolean
  readonly isLoaded: boolean
  readonly isError: boolean
  /**
   * May be undefined after loading too, if that is what the promise gave, so test `isLoaded`
   * instead.
   */
  readonly value?: Value
  readonly error?: unknown
}

const states = new WeakMap<Promise<unknown>, PromiseState<unknown>>()

/** The same promise always has the same state. */
export function trackPromise<Value>(promise: Promise<Value>): PromiseState<Value> {
  const known = states.get(promise)
  if (known) return known as PromiseState<Value>

  const state = shallowReactive({
    isLoading: true,
    isLoaded: false,
    isError: false,
    value: undefined as Value | undefined,
    error: undefined as unknown,
  })
  states.set(promise, state)
  // Even a promise that has already settled shows as loading at first, because these callbacks run
  // in a later microtask. The second one also handles the rejection, so it isn't reported as
  // unhandled here.
  promise.then(
    (value) => Object.assign(state, { isLoading: false, isLoaded: true, value }),
    (error: unknown) => Object.assign(state, { isLoading: false, isError: true, error }),
  )
  return state
}
