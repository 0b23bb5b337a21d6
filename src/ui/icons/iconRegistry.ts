import { loaders } from 'virtual:icon-loaders'

/** The loader of each lazily loaded icon, by name. */
export const ICON_REGISTRY = new Map(Object.entries(loaders))
