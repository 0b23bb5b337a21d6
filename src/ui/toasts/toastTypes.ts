/**
 * The kinds of toast; the type is derived from the values.
 */
export const TOAST_TYPES = { MESSAGE: 'message', RESERVATION_SAVED: 'reservationSaved' } as const
export type ToastType = (typeof TOAST_TYPES)[keyof typeof TOAST_TYPES]
