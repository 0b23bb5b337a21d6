import type { FAC_LIST_NAMES } from '@/core/codes'
import { useUserProfileStore } from '@/profile/userProfileStore'

/** People and groups whom somebody has picked, by their ids. */
export interface ChosenColleagues {
  users: number[]
  groups: number[]
}

export type ColleagueListName = (typeof FAC_LIST_NAMES)[keyof typeof FAC_LIST_NAMES]

/** The user's favourite colleagues, from their profile. */
export function favouriteColleagues(): ChosenColleagues {
  const { profile, KEYS } = useUserProfileStore()
  const stored = profile.getValue<Partial<ChosenColleagues>>(KEYS.mobileWeekViewFilters)
  return { users: stored?.users ?? [], groups: stored?.groups ?? [] }
}
