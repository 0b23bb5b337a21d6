/**
 * Whether a directive's options changed. Vue calls `updated` on every render of the parent, and
 * inline functions are new each time, so functions aren't compared.
 */
export function optionsChanged(now: object = {}, before: object | null = {}) {
  const values = { ...before, ...now }
  return Object.keys(values).some((key) => {
    const [a, b] = [now, before ?? {}].map((options): unknown => Reflect.get(options, key))
    return a !== b && !(typeof a === 'function' && typeof b === 'function')
  })
}
