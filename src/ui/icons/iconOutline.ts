import { loaders, outlines } from 'virtual:icons'

/** The outlines that are already here. */
const arrived = new Map(Object.entries(outlines))

/** What fetches each icon, by name. */
export const ICON_REGISTRY = new Map(Object.entries(loaders))
for (const [name, d] of arrived) ICON_REGISTRY.set(name, async () => ({ d }))

/** Answers at once when it can, so that a known icon is there from the first frame. */
export function arrivedOutline(name: string) {
  return arrived.get(name)
}

/** A missing icon is told on the console: no screen has to fail for it. */
export async function loadOutline(name: string) {
  const load = ICON_REGISTRY.get(name)
  if (!load) {
    console.error(`Icon ${name} not found`)
    return undefined
  }
  try {
    const { d } = await load()
    arrived.set(name, d)
    return d
  } catch (error) {
    console.error(`Error loading icon ${name}:`, error)
    return undefined
  }
}
