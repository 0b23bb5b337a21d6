/** Page ids of the tab bar, the side bar and the menus. */
export const NAVIGATION_TABS = {
  AGENDA: 1,
  SEARCH: 2,
  CREATE_NEW_RESERVATION: 3,
  SCAN: 4,
  PROFILE_SETTING: 5,
  WEEK_VIEW: 6,
  SCHEDULER: 7,
  LIVE_VIEW: 8,
  ACCOUNT: 9,
  EXTRAS: 10,
  ADMIN: 11,
} as const
export type NavigationTab = (typeof NAVIGATION_TABS)[keyof typeof NAVIGATION_TABS]
