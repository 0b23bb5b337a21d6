const withTabBar = [
  'authenticated.agenda',
  'authenticated.week-view',
  'authenticated.live-view',
  'authenticated.scan',
  'authenticated.settings.index',
  'authenticated.scheduler',
]
const withMenuButtonInTeams = withTabBar.slice(0, 3)

/** What leads on from a page on a phone. Pages further in have their way back instead. */
export function phoneNavigation(routeName: string, isTeams: boolean) {
  // The engine's own pages; its chats leave the page under them as it is.
  if (/\.chat\.(?!chat\b)/.test(routeName)) return undefined
  const isOneOf = (names: string[]) =>
    names.some((name) => routeName === name || routeName.startsWith(`${name}.`))
  if (!isTeams) return isOneOf(withTabBar) ? 'tab-bar' : undefined
  if (isOneOf(withMenuButtonInTeams)) return 'menu-button'
  // It has nothing else to show on a phone.
  return isOneOf(['authenticated.scheduler']) ? 'tab-bar' : undefined
}
