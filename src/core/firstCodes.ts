/** The codes needed before sign-in, kept apart so that `codes.ts` stays out of the first bundle. */

type ValueOf<T> = T[keyof T]

export const COLLAB_GROUP_TYPES = { PUBLIC: 1, PERSONAL: 2, MEMBERSHIP: 3 } as const
export type CollabGroupType = ValueOf<typeof COLLAB_GROUP_TYPES>

/** Short in a browser, long in the phone app and on room panels. */
export const COOKIE_DURATION = { SHORT: 1, LONG: 2 } as const
export type CookieDuration = ValueOf<typeof COOKIE_DURATION>

/** Languages that the pages before sign-in offer, by the names their speakers use. */
export const DEFAULT_LANGUAGES = {
  en: 'English',
  de: 'Deutsch',
  es: 'Español',
  fr: 'Français',
  'fr-ca': 'Français canadien',
  pt: 'Português',
} as const
