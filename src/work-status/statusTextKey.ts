import { USER_STATUS, type UserStatus } from '@/core/codes'

/** The text key for a day's work status; undefined for a day without one. */
export function statusTextKey(status: readonly UserStatus[] = []): string | undefined {
  if (status.length > 1) return 'mobile.geo-status.mixed'
  if (status.includes(USER_STATUS.NOT_WORKING)) return 'mobile.geo-status.not-working'
  if (status.includes(USER_STATUS.IN_OFFICE)) return 'mobile.geo-status.in-office'
  if (status.includes(USER_STATUS.AT_HOME)) return 'mobile.geo-status.at-home'
  return undefined
}
