const withTabBar = [
  'authenticated.agenda',
  'authenticated.week-view',
  'authenticated.live-view',
  'authenticated.scan',
  'authenticated.settings.index',
  'authenticated.scheduler',
]
const withMenuButtonInTeams = withTabBar.slice(0, 3)

/** The navigation that a page gets on a phone. Unlisted pages have a back button instead. */
export function phoneNavigation(routeName: string, isTeams: boolean) {
  // The engine's pages have none. A chat keeps the navigation of the page below it.
  if (/\.chat\.(?!chat\b)/.test(routeName)) return undefined
  const isOneOf = (names: string[]) =>
    names.some((name) => routeName === name || routeName.startsWith(`${name}.`))
  if (!isTeams) return isOneOf(withTabBar) ? 'tab-bar' : undefined
  if (isOneOf(withMenuButtonInTeams)) return 'menu-button'
  // The scheduler has no other navigation on a phone, so it keeps the tab bar in Teams.
  return isOneOf(['authenticated.scheduler']) ? 'tab-bar' : undefined
}
