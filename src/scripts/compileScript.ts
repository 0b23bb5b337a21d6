type Script = (...values: unknown[]) => unknown

/** Legacy script syntax and its replacement. The dots in the regexes match any character. */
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

/** Compiles a script to a function, and caches it. Throws on a syntax error. */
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
