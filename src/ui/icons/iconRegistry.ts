import { loaders } from 'virtual:icon-loaders'

/** What fetches each icon that doesn't come with the application, by name. */
export const ICON_REGISTRY = new Map(Object.entries(loaders))
