/*
 * Maps a route name to a tab by its prefix, with the agenda as the fallback.
 */
import { NAVIGATION_TABS, type NavigationTab } from '@/app/navigation/navigationTabs'

const tabs: [page: string, tab: NavigationTab | null][] = [
  ['settings', NAVIGATION_TABS.PROFILE_SETTING],
  ['reservation-form', NAVIGATION_TABS.CREATE_NEW_RESERVATION],
  ['book', NAVIGATION_TABS.CREATE_NEW_RESERVATION],
  ['week-view', NAVIGATION_TABS.WEEK_VIEW],
  ['live-view', NAVIGATION_TABS.LIVE_VIEW],
  ['scheduler', NAVIGATION_TABS.SCHEDULER],
  ['scan', NAVIGATION_TABS.SCAN],
  ['reservation-summary', null],
  ['admin', NAVIGATION_TABS.ADMIN],
]

/** The tab that a page belongs to; null for one that belongs to none. */
export function navigationTab(routeName: string) {
  const match = tabs.find(([page]) => routeName.startsWith(`authenticated.${page}`))
  // Tests the match, not its tab: `reservation-summary` is listed with null and must stay null,
  // while an unlisted page gets the agenda.
  return match ? match[1] : NAVIGATION_TABS.AGENDA
}
