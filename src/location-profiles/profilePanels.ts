/** Names of panels on the stack of `slide-up-navigator`. */
export const LOCATION_INFO_SLIDE_UP = 'LOCATION_INFO_SLIDE_UP'
export const LOCATION_PROFILE_SLIDE_UP = 'LOCATION_PROFILE_SLIDE_UP'
