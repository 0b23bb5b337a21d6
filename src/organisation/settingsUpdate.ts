/*
 * Builds the record for a save without sending it, by laying the given changes over the present
 * settings. `updateUserSettings` in the settings store calls it after reloading the settings and
 * the primary user, because whatever is not changed is sent back from those stores. Fields joined
 * with `||` treat an empty value as not given, while those joined with `??` let false and an empty
 * list through as real changes.
 */
import type { UserSettings, UserSettingsUpdate } from '@/core/records/mobileSettings'
import { useUserStore } from '@/people/userStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { switchLike } from './settingsAsRead'

/** What a page may change of the person's settings. */
export interface SettingsChanges {
  /** The zone stored in the user's settings. */
  settingsTimezone?: string
  /** The zone of this session. */
  timezone?: string
  language?: string
  startOfDay?: string
  endOfDay?: string
  /** Weekday bits. */
  workingDays?: number[]
  /**
   * Zero or text that is no number keeps the present step.
   */
  timeIntervalResolution?: number | string
  usersname?: string
  /**
   * Sent as an empty string when it is not given, like its confirmation.
   */
  newpassword?: string
  confirmpassword?: string
  /**
   * Replaces the whole list, so it must also contain the addresses that stay.
   */
  emails?: { email: string }[]
  phones?: { number: string }[]
  allowcolleaguestofindme?: boolean
  workfromhome?: boolean
  preferredBuilding?: number | string | null
  exchangeallowavailability?: boolean
  exchangecanaccesscalendar?: boolean
}

/**
 * The settings store is passed as this, so the names have to match its members.
 */
interface PresentSettings {
  userSettings: UserSettings
  language: string | null
  userWorkingDaysArray: number[]
  timeIntervalResolution: number
  allowColleaguesToFindMe: boolean
  workFromHome: boolean
  preferredBuilding: string | null
}

/** The whole record that a save sends: the changes, and everything else as it is. */
export function settingsUpdate(
  changes: SettingsChanges,
  present: PresentSettings,
): UserSettingsUpdate {
  const { username, timezone } = useAuthkitStore()
  // These can be null before the primary user is loaded, and would then be sent as undefined.
  const { fullName, userEmails, userNumbers } = useUserStore()
  // The start and end of the day fall back to this raw record, not to the store's computed values,
  // which would write the organisation's hours into the user's settings.
  const { userSettings } = present
  return {
    usersettings: {
      timezone: changes.settingsTimezone,
      startofday: changes.startOfDay || userSettings.startofday,
      endofday: changes.endOfDay || userSettings.endofday,
      workingdays: changes.workingDays ?? present.userWorkingDaysArray,
      timeintervalresolution:
        Number(changes.timeIntervalResolution) || present.timeIntervalResolution,
      usersname: changes.usersname || fullName || undefined,
      newpassword: changes.newpassword ?? '',
      confirmpassword: changes.confirmpassword ?? '',
      emails: changes.emails ?? userEmails ?? undefined,
      profilepic: '',
      phones: changes.phones ?? userNumbers ?? undefined,
      allowcolleaguestofindme: changes.allowcolleaguestofindme ?? present.allowColleaguesToFindMe,
      displaydevicecalendar: Boolean(Number(userSettings.displaydevicecalendar)),
      username,
      workfromhome: changes.workfromhome ?? present.workFromHome,
      workingoffice:
        changes.preferredBuilding === undefined
          ? present.preferredBuilding
          : changes.preferredBuilding,
      // Left out unless they are given: not every server knows them.
      exchangeallowavailability: switchLike(
        userSettings.exchangeallowavailability,
        changes.exchangeallowavailability,
      ),
      exchangecanaccesscalendar: switchLike(
        userSettings.exchangecanaccesscalendar,
        changes.exchangecanaccesscalendar,
      ),
    },
    timezone: changes.timezone || timezone,
    language: changes.language || present.language || undefined,
  }
}
