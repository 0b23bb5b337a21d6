/*
 * Serves a user's settings together with the forms, flags, filters, themes and menu that go with
 * them, and writes changed settings back. The views answer with rows, and even a single set of
 * preferences is a list of one. The endpoints are built around a shared `sessions` object, which
 * only the saving one uses. Saving changes `me`, its preferences and the session in place, and
 * `me` is also what the settings view reads from.
 */
import { Fields, ServerError, type Call, type Endpoints } from '../endpoint'
import { placeFields } from '../places/placeFields'
import { reports } from '../pages/reports'
import type { Place } from '../places/places'
import type { Views } from '../views'
import type { Sessions } from '../session/sessions'
import { isZone, loadTimeZones } from '../zones'
import { ADMINISTRATORS } from '../people/people'
import { featureFlags, supportFlags } from './featureFlags'
import { categories, forms, reservationFields } from './forms'
import { inLanguage } from './inLanguage'
import { currencies, listServices } from './services'
import { recommendedthemeid, themes } from './themes'

/**
 * One limit with three uses: the client gets it as `passwordminlength`, saveSettings checks
 * against it, and the error message quotes it.
 */
const passwordLength = 8

export const settingsViews: Views = {
  // Numbers and most flags go out as strings, with `bit` giving '1' or '0'. A user without a
  // working office gets '0'.
  usermobilesettings: ({ me }) => {
    const { preferences } = me
    return [
      {
        startofday: preferences.startofday,
        endofday: preferences.endofday,
        workingdays: String(preferences.workingdays),
        timeintervalresolution: String(preferences.timeintervalresolution),
        timezone: me.zone,
        language: me.language,
        workfromhome: bit(preferences.workfromhome),
        allowcolleaguestofindme: bit(preferences.allowcolleaguestofindme),
        displaydevicecalendar: bit(preferences.displaydevicecalendar),
        exchangeallowavailability: bit(preferences.exchangeallowavailability),
        exchangecanaccesscalendar: bit(preferences.exchangecanaccesscalendar),
        workingoffice: String(preferences.workingoffice ?? 0),
        hybridstatus: true,
      },
    ]
  },
  clientmobilesettings: () => [
    {
      startofday: '08:00:00',
      endofday: '18:00:00',
      workingdays: '62',
      timeintervalresolution: '15',
      checkinradius: '300',
      advancebookingwindowinyears: 1,
      passwordcomplexity: 3,
      passwordminlength: passwordLength,
      alwaysusesso: false,
      attendeesshouldconfirmattendance: '1',
      attendeescanenrol: '1',
      allowattendeestocheckin: '1',
      allowattendeestocheckout: '1',
      allowcolleaguestofindmeflagoption: '0',
      collabgrouppersonalmax: '20',
    },
  ],
  forms: ({ me }) => inLanguage(forms, me.language),
  categories: () => categories,
  currencies: () => currencies,
}

function bit(flag: boolean) {
  return flag ? '1' : '0'
}

/**
 * Spread order decides who wins. A support flag replaces a feature flag of the same name. A place
 * field may replace the defaults before it, such as `range`, but not `value` or `showWhenNoForm`,
 * which follow it: an empty `forms` list gives `showWhenNoForm: true`.
 */
export function settingsEndpoints(sessions: Sessions): Endpoints {
  return {
    'GET webapi/settings/GetFeatureFlags': ({ me }) =>
      me.groups.includes(ADMINISTRATORS) ? { ...featureFlags, ...supportFlags } : featureFlags,
    'GET webapi/settings/loadtimezones': loadTimeZones,
    'GET Services/ReservationsWS.svc/FieldsList': ({ me }) =>
      inLanguage(reservationFields, me.language),
    'GET Services/ServicesWS.svc/ServicesList': allServices,
    'Services/ServicesWS.svc/GetAllServices': allServices,
    'Services/LocationsWS.svc/GetLocationFilters2': () =>
      placeFields.map((field) => ({
        hint: '',
        range: { min: 0, max: 0 },
        source: [],
        groups: [],
        ...field,
        value: null,
        showWhenNoForm: !field.forms.length,
      })),
    'Services/SettingsWS.svc/GetLookAndFeel': ({ url }) => ({
      themes,
      recommendedthemeid,
      customlogourl: `${url.origin}/webapi/Image/logo`,
      custombannerurl: '',
    }),
    'Services/SchedulerWS.svc/GetMenu': () => ({
      mainMenu: [
        { menu: 'Scheduler', items: [] },
        { menu: 'Reporting', items: reports },
      ],
    }),
    'Services/MobileWS.svc/SaveSettings': (call) => saveSettings(call, sessions),
  }
}

function allServices({ organisation }: Call) {
  const bookable = organisation.places.bookable()
  // Hands over a lookup from a field to the ids of the bookable places that have a truthy value
  // for it.
  return listServices((field) => bookable.filter(({ values }) => values[field]).map(({ id }) => id))
}

/** Returns a new token if the time zone, the language or the password changed. */
function saveSettings({ me, session, body, organisation }: Call, sessions: Sessions) {
  const wanted = body.json('usersettings')
  const { preferences } = me
  const password = wanted.text('newpassword')
  // The password is checked before anything is assigned, so a refused one leaves the user
  // unchanged. "Abcdefgh" just passes; "abcdefgh" lacks a capital.
  if (password) {
    if (password !== wanted.text('confirmpassword')) {
      throw new ServerError('The two passwords differ. Please type them again.')
    }
    if (password.length < passwordLength || !/[a-z]/.test(password) || !/[A-Z]/.test(password)) {
      throw new ServerError(
        `A password needs at least ${passwordLength} characters, with small and capital letters.`,
      )
    }
    me.password = password
  }
  if (wanted.text('usersname')) me.name = wanted.text('usersname').trim()
  if (wanted.has('emails')) me.emails = addressesIn(wanted, 'emails', 'email')
  if (wanted.has('phones')) me.numbers = addressesIn(wanted, 'phones', 'number')
  // The main address follows the first of the list, so addressesIn must put the primary one there.
  // An empty list keeps the old address.
  me.email = me.emails[0] ?? me.email

  preferences.startofday = wanted.text('startofday') || preferences.startofday
  preferences.endofday = wanted.text('endofday') || preferences.endofday
  if (wanted.has('workingdays')) {
    // Joins the numbers bit by bit: 2, 4 and 8 give 14. Duplicates change nothing, and an empty
    // list gives 0.
    preferences.workingdays = wanted.numbers('workingdays').reduce((mask, day) => mask | day, 0)
  }
  preferences.timeintervalresolution =
    wanted.number('timeintervalresolution') || preferences.timeintervalresolution
  for (const name of [
    'workfromhome',
    'allowcolleaguestofindme',
    'displaydevicecalendar',
    'exchangeallowavailability',
    'exchangecanaccesscalendar',
  ] as const) {
    // Without `has`, a flag that wasn't sent couldn't be told from one that was switched off.
    if (wanted.has(name)) preferences[name] = wanted.flag(name)
  }
  // An id that finds no place clears the office, but a request without the field leaves it alone.
  const office: Place | undefined = organisation.places.get(wanted.number('workingoffice'))
  if (wanted.raw('workingoffice') !== undefined) preferences.workingoffice = office?.id
  if (isZone(wanted.text('timezone'))) me.zone = wanted.text('timezone')
  me.changed = Date.now()

  // Both old values are kept before the lines below may replace them; the comparison needs them.
  const { zone } = session
  const { language } = me
  // The session's zone comes from the top level of the body, the user's own zone from
  // `usersettings`. They may differ.
  sessions.moveTo(session, body.text('timezone'))
  me.language = body.text('language').toLowerCase() || language
  const isSame = zone === session.zone && language === me.language && !password
  return isSame ? undefined : sessions.renew(session)
}

/** Reads email addresses or phone numbers, given as strings or records, the primary one first. */
export function addressesIn(fields: Fields, list: string, name: string) {
  // Turns the flag into 1 or 0 for sorting. The sort is stable, so with b as primary, a, b, c
  // becomes b, a, c.
  const isDefault = (entry: unknown) => Number(new Fields(entry).flag('isprimary'))
  return fields
    .list(list)
    .toSorted((a, b) => isDefault(b) - isDefault(a))
    .map((entry) => (typeof entry === 'string' ? entry : new Fields(entry).text(name)).trim())
    .filter(Boolean)
}
