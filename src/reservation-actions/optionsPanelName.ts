/** Apart from the panel, which is loaded only once it is opened. */
export const RESERVATION_OPTIONS_SLIDE_UP = 'RESERVATION_OPTIONS_SLIDE_UP'
