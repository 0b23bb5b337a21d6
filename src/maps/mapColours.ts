/**
 * Turns the theme's CSS variables into plain colour values by setting them on a temporary element
 * and reading back what the browser computed. The results are a snapshot and don't follow a later
 * change of theme.
 */
const planColours = {
  halo: '--primarybackgroundcolor',
  free: '--free',
  taken: '--primarybackgroundhintcolor',
  accent: '--primarybuttoncolor',
  onAccent: '--primarybuttontextcolor',
  person: '--person',
  onPerson: '--primarybackgroundtitlecolor',
  count: '--count',
  onCount: '--on-count',
}

export type MapColours = Record<keyof typeof planColours, string>

export function readMapColours(): MapColours {
  return readColours(planColours)
}

/** Resolves theme colours for a canvas, which supports neither variables nor light-dark(). */
export function readColours<Name extends string>(variables: Record<Name, string>) {
  const names = Object.keys(variables) as Name[]
  const colours = compute(names.map((name) => `var(${variables[name]})`))
  return Object.fromEntries(names.map((name, index) => [name, colours[index]])) as typeof variables
}

export function isDark() {
  return compute(['light-dark(white, black)'])[0] === 'rgb(0, 0, 0)'
}

function compute(colours: string[]) {
  const probe = document.body.appendChild(document.createElement('i'))
  // Forced colours would make them all the same, and the map unreadable.
  probe.style.setProperty('forced-color-adjust', 'none')
  const { style } = probe
  // A live object: each read below reflects the colour set just before it. The probe must stay in
  // the document until the last read, as a detached element has no computed colour.
  const computed = getComputedStyle(probe)
  const results = colours.map((colour) => {
    style.color = colour
    return computed.color
  })
  probe.remove()
  return results
}
