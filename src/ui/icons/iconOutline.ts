import { outlines } from 'virtual:first-icons'

/** The loaded outlines (SVG path data), by icon name. */
const arrived = new Map(Object.entries(outlines))

/** Registers the outlines that are bundled with a lazy chunk. */
export function addOutlines(outlines: Record<string, string>) {
  for (const [name, outline] of Object.entries(outlines)) arrived.set(name, outline)
}

/** A synchronous lookup, so that a loaded icon shows from the first frame. */
export function arrivedOutline(name: string) {
  return arrived.get(name)
}

/** Logs a missing icon or a failed load instead of throwing, so that no screen fails over it. */
export async function loadOutline(name: string) {
  try {
    // Imported lazily: its nearly 200 chunk URLs would enlarge the first bundle.
    const { ICON_REGISTRY } = await import('./iconRegistry')
    const load = ICON_REGISTRY.get(name)
    if (!load) {
      console.error(`Icon ${name} not found`)
      return undefined
    }
    const { d } = await load()
    arrived.set(name, d)
    return d
  } catch (error) {
    console.error(`Error loading icon ${name}:`, error)
    return undefined
  }
}
