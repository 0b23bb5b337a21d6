type Script = (...values: unknown[]) => unknown

/** Older ways of writing, and what they mean today. In an expression, a point is any character. */
const rewrites: [string | RegExp, string][] = [
  [`typeof serviceVM !== 'function'`, 'typeof serviceVM !== "object"'],
  [`typeof locationVM !== 'function'`, 'typeof locationVM !== "object"'],
  [/window.locationVM/g, 'locationVM'],
  ['new locationVM()', 'locationVM'],
  [/window.attendeeVM/g, 'attendeeVM'],
  [/window.userVM/g, 'userVM'],
  [/new window.userVM\(\)/g, 'userVM'],
  ['new userVM()', 'userVM'],
  [/window.reservationVM/g, 'reservationVM'],
  [/window.serviceVM/g, 'serviceVM'],
  [/window.WebServicePromise/g, 'WebServicePromise'],
  [/reservationVM.fn/g, 'new reservationVM().fn'],
]

const compiled = new Map<string, Script>()

/** Makes a function of a script's text, once for each. It throws when the text can't be read. */
export function compileScript(code: string, names: readonly string[]): Script {
  const key = [names, code].join('\n')
  const known = compiled.get(key)
  if (known) return known
  const text = rewrites.reduce((text, [old, current]) => text.replaceAll(old, current), code)
  // Not in strict mode, which some of these scripts would not survive.
  // oxlint-disable-next-line no-new-func, typescript/no-implied-eval
  const script = new Function(...names, text) as Script
  compiled.set(key, script)
  return script
}
