/** The panels of the live view, by their names on the stack of `slide-up-navigator`. */
export const LIVE_VIEW_PANELS = {
  myDay: 'LIVE_VIEW_MY_LOCATIONS_SLIDE_UP',
  preferences: 'LIVE_VIEW_DISPLAY_PREFERENCES_SLIDE_UP',
  profile: 'LIVE_VIEW_LOCATION_SLIDE_UP',
} as const
