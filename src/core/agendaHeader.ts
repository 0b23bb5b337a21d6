/** Measures of the agenda's collapsible header, in pixels and milliseconds. */

/** Height of the open calendar panel. */
export const agendaViewHeaderHeight = 570
export const scrollDebounceTimer = 150
export const verticalHeaderThreshold = 100
export const verticalPanThreshold = 50
