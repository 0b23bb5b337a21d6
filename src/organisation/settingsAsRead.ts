import type { UserSettings, WireSwitch } from '@/core/records/mobileSettings'
import type { SettingsChanges } from './settingsUpdate'

/**
 * The changed fields in the form that `loadUserSettings` will return after the save. `isComplete`
 * is false if `changes` also has values that can't be checked that way, such as the password.
 */
export function settingsAsRead(changes: SettingsChanges, former: UserSettings) {
  const {
    settingsTimezone,
    startOfDay,
    endOfDay,
    workingDays,
    timeIntervalResolution,
    allowcolleaguestofindme,
    workfromhome,
    preferredBuilding,
    exchangeallowavailability,
    exchangecanaccesscalendar,
    ...others
  } = changes
  const all: UserSettings = {
    timezone: settingsTimezone,
    startofday: startOfDay,
    endofday: endOfDay,
    workingdays: workingDays?.reduce((mask, day) => mask | day, 0),
    timeintervalresolution: timeIntervalResolution,
    allowcolleaguestofindme: switchLike(former.allowcolleaguestofindme, allowcolleaguestofindme),
    workfromhome: switchLike(former.workfromhome, workfromhome),
    workingoffice: preferredBuilding === undefined ? undefined : idOrNone(preferredBuilding),
    exchangeallowavailability: switchLike(
      former.exchangeallowavailability,
      exchangeallowavailability,
    ),
    exchangecanaccesscalendar: switchLike(
      former.exchangecanaccesscalendar,
      exchangecanaccesscalendar,
    ),
  }
  const fields: UserSettings = Object.fromEntries(
    Object.entries(all).filter(([, value]) => value !== undefined),
  )
  return { fields, isComplete: Object.values(others).every((value) => value === undefined) }
}

/** Whether the settings hold these fields. Numbers may come as text. */
export function holdsFields(settings: UserSettings, fields: UserSettings) {
  const stored = new Map(Object.entries(settings))
  return Object.entries(fields).every(
    ([name, value]) => String(stored.get(name) ?? '') === String(value ?? ''),
  )
}

/** Converts `isOn` to the format that the server used for `read`: boolean, number or string. */
export function switchLike(read: WireSwitch | undefined, isOn: boolean | undefined) {
  if (isOn === undefined) return undefined
  if (typeof read === 'number') return Number(isOn)
  if (typeof read !== 'string') return isOn
  return String(read === 'true' || read === 'false' ? isOn : Number(isOn))
}

function idOrNone(id: number | string | null) {
  return Number(id) ? String(id) : null
}
