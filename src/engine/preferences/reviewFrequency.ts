import { REVIEW_FREQUENCY, type UserAutobookSettings } from '@/core/records/automaticBooking'

/** How often somebody is reminded; nothing where the settings name no known frequency. */
export function reviewFrequency({ prefslastupdated, userPrefReview }: UserAutobookSettings) {
  const known: unknown[] = Object.values(REVIEW_FREQUENCY)
  return [prefslastupdated?.recur, userPrefReview].find((code) => known.includes(code))
}
