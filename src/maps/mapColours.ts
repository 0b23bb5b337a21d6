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

/** The theme's colours as a canvas takes them: it knows no variables and no light-dark(). */
export function readColours<Name extends string>(variables: Record<Name, string>) {
  const probe = document.body.appendChild(document.createElement('i'))
  const { style } = probe
  const computed = getComputedStyle(probe)
  const entries = Object.entries<string>(variables).map(([name, variable]) => {
    style.color = `var(${variable})`
    return [name, computed.color]
  })
  probe.remove()
  return Object.fromEntries(entries) as Record<Name, string>
}

export function isDark() {
  const probe = document.body.appendChild(document.createElement('i'))
  probe.style.color = 'light-dark(white, black)'
  const { color } = getComputedStyle(probe)
  probe.remove()
  return color === 'rgb(0, 0, 0)'
}
