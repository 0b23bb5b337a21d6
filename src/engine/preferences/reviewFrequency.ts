import { REVIEW_FREQUENCY, type UserAutobookSettings } from '@/core/records/automaticBooking'

/** The reminder's frequency; undefined if the settings hold no known one. */
export function reviewFrequency({ prefslastupdated, userPrefReview }: UserAutobookSettings) {
  const known: unknown[] = Object.values(REVIEW_FREQUENCY)
  return [prefslastupdated?.recur, userPrefReview].find((code) => known.includes(code))
}
