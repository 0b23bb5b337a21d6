import {
  COOKIE_DURATION,
  EXCHANGE_AVAILABILITY_STATUS,
  type ExchangeAvailabilityStatus,
} from '../codes'
import { parseServerDate } from '../dates/dates'
import { host } from '../host'
import { readBookingForms, type BookingFormRecord } from '../records/bookingForm'
import type { Category } from '../records/category'
import type { LookAndFeel } from '../records/lookAndFeel'
import type { ClientSettings, UserSettings, UserSettingsUpdate } from '../records/mobileSettings'
import type { FieldDefinition } from '../records/reservation'
import type { ServerMenu } from '../records/serverMenu'
import type { ServerTimezone } from '../records/serverTimezone'
import type { Currency, Service } from '../records/service'
import type { Client } from '../server/transport'

export interface FreeBusyRequest {
  userids: number[]
  datefrom: string
  dateto: string
}

/** Whether people's own calendars are free, and how many of them are. */
export interface FreeBusyResult {
  users: Record<string, ExchangeAvailabilityStatus>
  counts: Record<ExchangeAvailabilityStatus, number>
}

export interface PanelRegistrationRequest {
  deviceid: string
  devicenonce: string
  phonenonce: string
}

export interface PanelRegistrationConfirmation extends PanelRegistrationRequest {
  hmac: string
  locations: number[]
  settings: {
    timezone?: string
    startofday?: string
    endofday?: string
    workingdays?: number | string
    language?: string
  }
}

/** Settings, lists and devices, all of `api`. */
export function createSettingsEndpoints({ service, webapi, get, report }: Client) {
  async function rowsOf<Row>(view: string) {
    const { view: rows = [] } = await report<Row>(view)
    return rows
  }

  async function loadClientSettings() {
    const [settings] = await rowsOf<ClientSettings>('clientmobilesettings')
    return settings
  }

  async function loadUserSettings(): Promise<UserSettings> {
    const [settings] = await rowsOf<UserSettings>('usermobilesettings')
    if (!settings) throw new Error('The server sent no user settings')
    return { ...settings, workingoffice: noneForZero(settings.workingoffice) }
  }

  /** Answers a new login token when the settings come with one. */
  async function saveUserSettings({ usersettings, ...body }: UserSettingsUpdate) {
    const { isWeb, validateToken } = host().authkit()
    const token = await service<string | undefined>('Services/MobileWS.svc/SaveSettings', {
      ...body,
      usersettings: JSON.stringify(usersettings),
      cookieduration: isWeb ? COOKIE_DURATION.SHORT : COOKIE_DURATION.LONG,
    })
    if (!token) return undefined
    validateToken(token, body.timezone)
    return token
  }

  async function getForms() {
    const { view } = await report<BookingFormRecord>('forms', {
      orderBy: 'displayorder',
      orderType: 'a',
    })
    if (!view) throw new Error('The server sent no booking forms')
    return readBookingForms(view)
  }

  function saveUserProfilePicture(picture: string, userid = host().user().primaryUserId) {
    return service<unknown>('Services/UsersWS.svc/SaveProfilePicture', { picture, userid })
  }

  function deleteUserProfilePicture(userId = host().authkit().userid) {
    return service<unknown>('Services/UsersWS.svc/DeleteProfilePicture', { userId })
  }

  async function getOutlookAvailability(body: FreeBusyRequest): Promise<FreeBusyResult> {
    const rows = await webapi<{ userid: number; status: ExchangeAvailabilityStatus }[]>(
      'webapi/users/outlookavailability',
      body,
    )
    const { AVAILABLE, BUSY, UNKNOWN } = EXCHANGE_AVAILABILITY_STATUS
    const counts = { [AVAILABLE]: 0, [BUSY]: 0, [UNKNOWN]: 0 }
    for (const { status } of rows) counts[status] += 1
    return { users: Object.fromEntries(rows.map(({ userid, status }) => [userid, status])), counts }
  }

  async function getOutlookAvailabilitySuggestedTimes(body: FreeBusyRequest) {
    const rows = await webapi<{ fromtime: string; totime: string }[]>(
      'webapi/users/outlookavailabilitysuggestedtimes',
      body,
    )
    return rows.map(({ fromtime, totime }) => ({
      startdate: parseServerDate(fromtime),
      enddate: parseServerDate(totime),
    }))
  }

  function registerNotificationToken(body: { fcm: { registrationtoken: string } }) {
    return webapi<unknown>('webapi/users/registerpushnotification', body)
  }

  /** Answers the link that a room panel's code stands for. */
  function qrCodeScanned({ locationid, deviceid }: { locationid: number; deviceid: string }) {
    const body = { locationId: locationid, deviceId: deviceid }
    return service<string | undefined>('Services/PanelWS.svc/QrCodeScanned', body)
  }

  function locationqrCodeScanned({ locationid }: { locationid: number }) {
    const body = { locationId: locationid }
    return service<string | undefined>('Services/LocationsWS.svc/QrCodeScanned', body)
  }

  /** Ties an access card to the signed-in person. */
  function registerPanelCard({ carduid }: { carduid: string }) {
    const body = { userid: host().authkit().userid, cardtype: '', carduid }
    return service<boolean>('Services/PanelWS.svc/RegisterCard', body)
  }

  return {
    loadClientSettings,
    loadUserSettings,
    saveUserSettings,
    getForms,
    getCategories: () => rowsOf<Category>('categories'),
    getCurrencies: () => rowsOf<Currency>('currencies'),
    getFields: () => get<FieldDefinition[]>('Services/ReservationsWS.svc/FieldsList'),
    getServices: () => get<Service[]>('Services/ServicesWS.svc/ServicesList'),
    getAllTimezones: () => get<ServerTimezone[]>('webapi/settings/loadtimezones'),
    getMenu: () => service<ServerMenu>('Services/SchedulerWS.svc/GetMenu'),
    GetLookAndFeel: () => service<LookAndFeel>('Services/SettingsWS.svc/GetLookAndFeel'),
    saveUserProfilePicture,
    deleteUserProfilePicture,
    getOutlookAvailability,
    getOutlookAvailabilitySuggestedTimes,
    registerNotificationToken,
    qrCodeScanned,
    locationqrCodeScanned,
    registerPanelCard,
    checkpanelregistration: (body: object) =>
      webapi<unknown>('webapi/panel/checkregistration', body),
    panelregister: (body: PanelRegistrationRequest) =>
      webapi<unknown>('webapi/panel/register', body),
    panelconfirmregistration: (body: PanelRegistrationConfirmation) =>
      webapi<unknown>('webapi/panel/confirmregistration', body),
  }
}

function noneForZero(building: UserSettings['workingoffice']) {
  return building === '0' ? null : building
}
