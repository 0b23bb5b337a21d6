/** The pages that a chat can open over. */
export const chatPages = [
  'authenticated.agenda',
  'authenticated.week-view',
  'authenticated.live-view',
  'authenticated.scheduler',
  'authenticated.book',
] as const

/** The entry of `chatPages` that a route belongs to. */
export function chatPageOf(routeName: string) {
  return chatPages.find((page) => routeName === page || routeName.startsWith(`${page}.`))
}
