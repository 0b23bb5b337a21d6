import { outlines } from 'virtual:first-icons'

/** The outlines that are already here. */
const arrived = new Map(Object.entries(outlines))

/** For a part of the application that brings its own. */
export function addOutlines(outlines: Record<string, string>) {
  for (const [name, outline] of Object.entries(outlines)) arrived.set(name, outline)
}

/** Answers at once when it can, so that a known icon is there from the first frame. */
export function arrivedOutline(name: string) {
  return arrived.get(name)
}

/** A missing icon is told on the console: no screen has to fail for it. */
export async function loadOutline(name: string) {
  try {
    // Its nearly 200 addresses would weigh on the first page.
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
