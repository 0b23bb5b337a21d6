/**
 * Whether a directive was given new options. Vue tells a directive of every drawing of its parent,
 * and functions written in a template are new at each, so those don't count.
 */
export function optionsChanged(now: object = {}, before: object | null = {}) {
  const values = { ...before, ...now }
  return Object.keys(values).some((key) => {
    const [a, b] = [now, before ?? {}].map((options): unknown => Reflect.get(options, key))
    return a !== b && !(typeof a === 'function' && typeof b === 'function')
  })
}
