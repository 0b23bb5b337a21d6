import { COOKIE_DURATION } from '../codes'
import { host } from '../host'
import { readBookingForms, type BookingFormRecord } from '../records/bookingForm'
import { readFeatureFlags } from '../records/featureFlags'
import { rowsOf } from '../records/lists'
import type { LookAndFeel } from '../records/lookAndFeel'
import type { ClientSettings, UserSettings, UserSettingsUpdate } from '../records/mobileSettings'
import type { ServerMenu } from '../records/serverMenu'
import { get, report, reportRows, service, serviceChange } from '../server/transport'

export async function loadFeatureFlags() {
  return readFeatureFlags(await get('webapi/settings/GetFeatureFlags'))
}

export async function loadClientSettings() {
  const [settings] = await reportRows<ClientSettings>('clientmobilesettings')
  return settings
}

export async function loadUserSettings(): Promise<UserSettings> {
  const [settings] = await reportRows<UserSettings>('usermobilesettings')
  if (!settings) throw new Error('The server sent no user settings')
  return { ...settings, workingoffice: noneForZero(settings.workingoffice) }
}

/** Returns the new login token, if the server issues one. */
export async function saveUserSettings({ usersettings, ...body }: UserSettingsUpdate) {
  const { isWeb, validateToken } = host().authkit()
  const token = await serviceChange<string | undefined>('Services/MobileWS.svc/SaveSettings', {
    ...body,
    usersettings: JSON.stringify(usersettings),
    cookieduration: isWeb ? COOKIE_DURATION.SHORT : COOKIE_DURATION.LONG,
  })
  if (!token) return undefined
  validateToken(token, body.timezone)
  return token
}

export async function getForms() {
  const { view } = await report<BookingFormRecord>('forms', {
    orderBy: 'displayorder',
    orderType: 'a',
  })
  if (!view) throw new Error('The server sent no booking forms')
  return readBookingForms(rowsOf(view))
}

export function getMenu() {
  return service<ServerMenu>('Services/SchedulerWS.svc/GetMenu')
}

export function GetLookAndFeel() {
  return service<LookAndFeel>('Services/SettingsWS.svc/GetLookAndFeel')
}

function noneForZero(building: UserSettings['workingoffice']) {
  return building === '0' ? null : building
}
