/*
 * Keeps the settings, the menu and the lookup lists as they were read from the server, and derives
 * the values that pages use from them. Many of these take the user's own setting first, then the
 * organisation's, then a default. Saving goes through a fixed order: reload, merge the changes
 * into the whole record, send it, reload again, so that the cache ends up with what the server
 * stored.
 */
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { splitBitmask } from '@/core/bitmask'
import { onCacheReset } from '@/core/caches/cacheResets'
import {
  getMenu,
  loadClientSettings,
  loadUserSettings,
  saveUserSettings,
} from '@/core/endpoints/settings'
import { keptValue } from '@/core/caches/keptValue'
import type { ClientSettings, UserSettings } from '@/core/records/mobileSettings'
import {
  DEFAULT_PASSWORD_COMPLEXITY,
  DEFAULT_PASSWORD_MIN_LENGTH,
  DEFAULT_TIME_INTERVAL_RESOLUTION,
} from './settingsDefaults'
import { workingDaysList } from '@/core/dates/weekdays'
import { isOutcomeUnknown } from '@/core/server/transport'
import { useUserStore } from '@/people/userStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { lookUpOutcome, tellingIfUndone } from '@/session/undone'
import { lookupLists } from './lookupLists'
import { holdsFields, settingsAsRead } from './settingsAsRead'
import { settingsUpdate, type SettingsChanges } from './settingsUpdate'

/** The organisation's and the user's settings, and the lookup lists. */
export const useSettingsStore = defineStore('settings', () => {
  // No load in this store fills it. It changes through `setLanguage` and goes back to null on a
  // reset.
  const language = ref<string | null>(null)
  // `initSettings` and `resetCache` loop over this object, so a value added here is loaded and
  // forgotten without further code.
  const kept = {
    userSettings: keptValue(loadUserSettings),
    clientSettings: keptValue(loadClientSettings),
    menu: keptValue(getMenu),
  }
  const lists = lookupLists()
  const { allTimezones } = lists.members

  /** Loads whatever isn't cached yet, so a call after a failure repeats only the failed loads. */
  async function initSettings() {
    // All loads start together. The first failure rejects the call, while the other loads run on
    // and can still fill their caches.
    await Promise.all([...Object.values(kept).map(({ read }) => read()), lists.read()])
  }

  /** Loads only what the agenda needs. */
  async function initForAgenda() {
    // The menu is left out, so a page that shows it needs `initSettings` as well.
    const { userSettings, clientSettings } = kept
    await Promise.all([userSettings.read(), clientSettings.read(), lists.readForAgenda()])
  }

  async function reloadAndSetUserSettings() {
    await kept.userSettings.reload()
  }

  async function updateUserSettings(changes: SettingsChanges) {
    // Reload first: a save sends all settings, and would undo changes from another device or tab.
    await Promise.all([reloadAndSetUserSettings(), useUserStore().loadPrimaryUserData()])
    // Has to follow the reload, since it works from the fresh `user.value`. `fields` is compared
    // with the stored settings if the outcome of the save is unclear, and stands in for them if
    // the last reload fails.
    const { fields, isComplete } = settingsAsRead(changes, user.value)
    try {
      // Passes the store itself, because Pinia unwraps its refs into the plain values that
      // `PresentSettings` asks for.
      await saveUserSettings(settingsUpdate(changes, useSettingsStore()))
    } catch (error) {
      // A failure with a known outcome goes straight to the caller, as does one where `fields` is
      // not complete enough to compare.
      if (!isOutcomeUnknown(error) || !isComplete) throw error
      const stored = await lookUpOutcome(kept.userSettings.reload)
      // The lookup has just reloaded the settings, so the second reload below can be skipped.
      if (stored && holdsFields(stored, fields)) return
      throw error
    }
    // A password change may end the session here; don't report the save as failed then.
    await tellingIfUndone(null, reloadAndSetUserSettings).catch((error) => {
      // The save has succeeded, so pages show what was sent.
      console.warn(error)
      // `&&=` merges only into settings that are there. With none cached it leaves the value
      // empty, so that a few changed fields don't pass for the whole record.
      const { value } = kept.userSettings
      value.value &&= { ...value.value, ...fields }
    })
  }

  function resetCache() {
    language.value = null
    for (const value of Object.values(kept)) value.forget()
    lists.forget()
  }
  onCacheReset('settings', resetCache)

  // The first `value` is the kept ref, the second its content. Before the first load this is an
  // empty object, so the fields read as undefined and the fallbacks apply.
  const user = computed((): UserSettings => kept.userSettings.value.value ?? {})
  const client = computed((): ClientSettings => kept.clientSettings.value.value ?? {})
  const timezone = computed(() => useAuthkitStore().timezone)

  // A bitmask of weekdays. Zero counts as not set: a user's "0" with an organisation's "31" gives
  // 31.
  const workingdays = computed(
    () => Number(user.value.workingdays) || Number(client.value.workingdays) || 0,
  )
  const preferredBuilding = computed(() => user.value.workingoffice ?? null)
  const allowColleaguesToFindMe = computed(() => isSet(user.value.allowcolleaguestofindme))
  // Compared as text, so that 0 and "0" are the same option and a missing one becomes ''.
  const findMeOption = computed(() => String(client.value.allowcolleaguestofindmeflagoption ?? ''))
  const showFindNear = computed(() => {
    // With option "0" the person's own choice decides. Otherwise "2" hides it, and other values, a
    // missing one included, show it.
    if (findMeOption.value === '0') return allowColleaguesToFindMe.value
    return findMeOption.value !== '2'
  })

  /** The user's zone, else the first whose standard offset equals the device's current offset. */
  const timezoneObject = computed(() => {
    const code = timezone.value ?? ''
    // `getTimezoneOffset` gives minutes and is negative east of UTC, so -120 becomes 2 and 300
    // becomes -5.
    const offset = -new Date().getTimezoneOffset() / 60
    // The whole list is searched by code before any offset is compared, so a zone that merely
    // shares the offset can't win over the right one.
    const zone =
      allTimezones.value.find((zone) => zone.code === code || zone.othercodes.includes(code)) ??
      allTimezones.value.find((zone) => zone.offset === offset)
    // With no match, as with an empty list, the code is passed on as it is, with the device's
    // offset.
    if (!zone) return { standardcode: code, code, offset }
    return { standardcode: zone.standardcode, code: zone.code, offset: zone.offset }
  })

  return {
    initSettings,
    initForAgenda,
    setLanguage: (id: string | null) => {
      language.value = id
    },
    updateUserSettings,
    reloadAndSetUserSettings,
    resetCache,
    ...lists.members,

    language: computed(() => language.value),
    userSettings: user,
    clientSettings: client,
    menu: computed(() => kept.menu.value.value),

    /** "08:00:00" */
    startofday: computed(() => user.value.startofday || client.value.startofday || ''),
    endofday: computed(() => user.value.endofday || client.value.endofday || ''),
    workingdays,
    workingDaysList,
    userWorkingDaysArray: computed(() => splitBitmask(workingdays.value, 7)),
    /** Minutes of a time step. */
    timeIntervalResolution: computed(
      () =>
        Number(user.value.timeintervalresolution) ||
        Number(client.value.timeintervalresolution) ||
        DEFAULT_TIME_INTERVAL_RESOLUTION,
    ),
    timezone,
    userSettingsTimezone: computed(() => user.value.timezone),
    timezoneObject,

    workFromHome: computed(() => isSet(user.value.workfromhome)),
    hybridStatus: computed(() => isSet(user.value.hybridstatus)),
    preferredBuilding,
    preferredBuildingLocationId: computed(() => Number(preferredBuilding.value) || null),
    allowColleaguesToFindMe,
    showFindNear,
    /** People may choose whether colleagues find them. */
    findMeOptionIsEnabled: computed(() => ['', '0'].includes(findMeOption.value)),
    /** The server asks people whether it may use their calendars. */
    hasCalendarConsents: computed(
      () =>
        user.value.exchangeallowavailability !== undefined &&
        user.value.exchangecanaccesscalendar !== undefined,
    ),
    exchangeAllowAvailability: computed(() => isSet(user.value.exchangeallowavailability)),
    exchangeCanAccessCalendar: computed(() => isSet(user.value.exchangecanaccesscalendar)),

    attendeesconfirm: computed(() => Number(client.value.attendeesshouldconfirmattendance) || 0),
    attendeesenroll: computed(() => Number(client.value.attendeescanenrol) || 0),
    /** Metres. */
    checkinradius: computed(() => Number(client.value.checkinradius) || 500),
    advancebookingwindowinyears: computed(
      () => Number(client.value.advancebookingwindowinyears) || 1,
    ),
    passwordComplexity: computed(
      () => Number(client.value.passwordcomplexity) || DEFAULT_PASSWORD_COMPLEXITY,
    ),
    passwordMinLength: computed(
      () => Number(client.value.passwordminlength) || DEFAULT_PASSWORD_MIN_LENGTH,
    ),
    ssoAuthenticationOnly: computed(() => isSet(client.value.alwaysusesso)),
  }
})

/** The server sends booleans as a boolean, a number, or either as a string. */
function isSet(value: unknown) {
  // The text "false" becomes NaN and so false, and "0" becomes 0, which `Boolean("0")` alone would
  // take for true. Null, undefined and '' are false too.
  return String(value) === 'true' || Boolean(Number(value))
}
