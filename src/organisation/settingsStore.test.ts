/*
 * Runs the settings store against a served demo: loading and reloading its lists, the order of
 * precedence among settings, and saving changes. `serve` replaces the answer of one endpoint, and
 * what it returns collects the requests that this answer received, so a length is a number of
 * requests. Most tests begin with `start` or `settingsOf`, which sign in and initialise; those
 * about failure or logout do these steps themselves, to step in between.
 */
import { expect, test, vi } from 'vitest'
import { resetCaches } from '@/core/caches/cacheResets'
import { saveUserSettings } from '@/core/endpoints/settings'
import { serve, serveDemo } from '@/core/testing'
import type { ClientSettings, UserSettings } from '@/core/records/mobileSettings'
import { useUserStore } from '@/people/userStore'
import { useServiceInfoStore } from '@/places/serviceInfoStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useSettingsStore } from './settingsStore'
import { settingsUpdate } from './settingsUpdate'

async function start() {
  await serveDemo()
  await signInToDemo()
  const settings = useSettingsStore()
  await settings.initSettings()
  return settings
}

/**
 * The answers are put in place before `start`, because initialisation reads them.
 */
async function settingsOf(user: UserSettings, client: ClientSettings = {}) {
  serve('usermobilesettings', { view: [user] })
  serve('clientmobilesettings', { view: [client] })
  return start()
}

// The fields arrive in the first attempt, while the forms and resource types fail. Later attempts
// may ask for those two again, but not for the fields.
test('after a failure only the missing lists are read again', async () => {
  await serveDemo()
  await signInToDemo()
  const settings = useSettingsStore()
  const forms = serve('getdata/forms', 503)
  const types = serve('GetResourceTypes', 503)
  await expect(settings.initSettings()).rejects.toBeDefined()
  // Initialisation rejects at the first failure while other lists are still under way, so the test
  // waits for the fields before it replaces their answer.
  await vi.waitFor(() => expect(settings.fields).not.toHaveLength(0))

  const fields = serve('FieldsList', [])
  serve('getdata/forms', { view: [] })
  // Initialisation must fail while the resource types are missing.
  await expect(settings.initSettings()).rejects.toThrow('resource types')
  // An empty list is a valid answer, unlike a missing one, so initialisation now succeeds.
  serve('GetResourceTypes', [])
  await settings.initSettings()
  await settings.initSettings()
  // No request, since the fields were kept from the first attempt.
  expect(fields).toHaveLength(0)
  // One failed request; the second attempt got the new answer.
  expect(forms).toHaveLength(1)
  // Two failed requests, one in each of the first two attempts.
  expect(types).toHaveLength(2)
})

test('an answer that comes after the logout is not kept', async () => {
  await serveDemo()
  await signInToDemo()
  const settings = useSettingsStore()
  // Deliberately not awaited, so the reset happens while the answers are still on their way.
  const started = settings.initSettings()
  // A name that no cache goes by must not disturb the reset.
  resetCaches(['settings', 'unknown'])
  await started
  expect(settings.userSettings).toEqual({})
  expect(settings.forms).toEqual([])
})

test('the person’s own settings come before the organisation’s, and these before ours', async () => {
  // Working days are a sum of bits: 62 = 2 + 4 + 8 + 16 + 32. A resolution of 0 counts as not set,
  // so the organisation's 30 applies, while the person's 09:30 wins over 08:00.
  const own = await settingsOf(
    { workingdays: '62', timeintervalresolution: '0', startofday: '09:30:00' },
    { workingdays: '1', timeintervalresolution: '30', startofday: '08:00:00' },
  )
  expect(own.userWorkingDaysArray).toEqual([2, 4, 8, 16, 32])
  expect(own.startofday).toBe('09:30:00')
  expect(own.timeIntervalResolution).toBe(30)
  expect(own.checkinradius).toBe(500)

  resetCaches(['settings'])
  // With nothing set on either side, the application's defaults remain, such as a step of 15
  // minutes.
  const none = await settingsOf({})
  expect(none.userWorkingDaysArray).toEqual([])
  expect(none.timeIntervalResolution).toBe(15)
})

// With "0" the person's choice counts. With "1" or "2" it is ignored and can't be changed: "1"
// shows the feature despite "0", and "2" hides it despite "1". If the organisation says nothing,
// the feature is shown although the person has "0".
test.each([
  [undefined, '0', true, true],
  ['0', '0', false, true],
  ['0', '1', true, true],
  ['1', '0', true, false],
  ['2', '1', false, false],
] as const)(
  'being found: the organisation says %s, the person %s',
  async (option, own, isShown, isFree) => {
    const settings = await settingsOf(
      { allowcolleaguestofindme: own },
      { allowcolleaguestofindmeflagoption: option },
    )
    expect([settings.showFindNear, settings.findMeOptionIsEnabled]).toEqual([isShown, isFree])
  },
)

test('zones are found by their codes', async () => {
  const before = useSettingsStore()
  // UTC must resolve even before the zones have been read.
  expect(before.getTzIanaCode('UTC')).toBe('UTC')
  const settings = await start()
  // The application's own UTC entry stands behind the server's zones.
  expect(settings.allTimezones.at(-1)).toMatchObject({ code: 'UTC', disabled: true })
  expect(settings.getTzIanaCode('GMT Standard Time')).toBe('Europe/London')
  expect(settings.getTzIanaCode('Nowhere')).toBeNull()
  expect(settings.timezoneObject).toMatchObject({ code: settings.timezone })
})

test('a form shows the picture of its kind of resource', async () => {
  const settings = await start()
  const desk = settings.forms.find(({ menu }) => menu === 'Desks')
  const room = settings.forms.find(({ menu }) => menu === 'Meeting rooms')
  const mixed = settings.forms.find(({ menu }) => menu === 'Private rooms')
  expect(settings.formIcon[desk?.id ?? 0]).toMatch(/desk/)
  expect(settings.formIcon[room?.id ?? 0]).toMatch(/meeting/)
  // This form's resources are of several kinds, so no single picture fits.
  expect(settings.formIcon[mixed?.id ?? 0]).toBe('other')
  expect(settings.formsByResourceType[desk?.resourcetypes[0] ?? 0]).toContain(desk)
  // Initialisation passes the services on to the `service-info` store, which must then hold as
  // many.
  expect(Object.keys(await useServiceInfoStore().getServices())).toHaveLength(
    settings.availableServices.length,
  )
})

test('a change is saved, and nothing else with it', async () => {
  const settings = await start()
  await useUserStore().loadUsers()
  const before = settings.userSettings
  // The stored switch is the text "1", which is why "0" and not `false` is expected after the
  // save.
  expect(before).toMatchObject({ allowcolleaguestofindme: '1' })
  await settings.updateUserSettings({ allowcolleaguestofindme: false, endOfDay: '16:00:00' })
  expect(settings.userSettings).toEqual({
    ...before,
    allowcolleaguestofindme: '0',
    endofday: '16:00:00',
  })
  // Reloading the user after the save shows that the name on the server was left alone.
  const name = useUserStore().fullName
  await useUserStore().loadPrimaryUserData()
  expect(useUserStore().fullName).toBe(name)
})

test('a save leaves alone what another device has changed since', async () => {
  const settings = await start()
  await useUserStore().loadUsers()
  // Saves past the store, as another device would, so the store still holds the old end of day.
  await saveUserSettings(settingsUpdate({ endOfDay: '15:00:00' }, settings))
  // Sending the store's whole state here would undo the 15:00; the update must carry the one
  // change.
  await settings.updateUserSettings({ allowcolleaguestofindme: false })
  expect(settings.userSettings).toMatchObject({
    allowcolleaguestofindme: '0',
    endofday: '15:00:00',
  })
})

// The columns are both values as read, then `false` in the form of the first and `true` in the
// form of the second. A `null` shows no form, so a plain boolean goes back.
test.each([
  ['1', '0', '0', '1'],
  [1, 0, 0, 1],
  [true, false, false, true],
  ['true', 'false', 'false', 'true'],
  [null, '', false, '1'],
])(
  'calendar consents read as %j and %j go back in that form, and only when given',
  async (availability, access, off, on) => {
    const settings = await settingsOf({
      exchangeallowavailability: availability,
      exchangecanaccesscalendar: access,
    })
    const changes = { exchangeallowavailability: false, exchangecanaccesscalendar: true }
    expect(settingsUpdate(changes, settings).usersettings).toMatchObject({
      exchangeallowavailability: off,
      exchangecanaccesscalendar: on,
    })
    // Consents that weren't changed must not appear anywhere in the update.
    expect(JSON.stringify(settingsUpdate({ workfromhome: true }, settings))).not.toMatch('exchange')
  },
)

test('what was saved holds although the settings can’t be read afterwards', async () => {
  // Keeps the expected warning about the failed read out of the test output.
  vi.spyOn(console, 'warn').mockReturnValue()
  const settings = await start()
  // The settings become unreadable at the moment of the save, so the store can't learn the result
  // by reading it back.
  serve('SaveSettings', () => void serve('usermobilesettings', 503))
  await settings.updateUserSettings({ workingDays: [1, 64], workfromhome: false })
  // The days are stored as 1 + 64 = 65 and must come apart into the same two again.
  expect(settings.userWorkingDaysArray).toEqual([1, 64])
  expect(settings.workFromHome).toBe(false)
  // A field that wasn't changed keeps the value from before the save.
  expect(settings.startofday).toBe('08:00:00')
})
