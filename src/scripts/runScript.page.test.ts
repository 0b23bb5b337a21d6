/*
 * Runs small scripts through `runScript` and compares what they hand to `exec` with what is
 * expected. Most tests go through `answerOf`, which wraps a reservation for the script and turns
 * `exec` into the end of a promise; some then also look at the reservation itself, to see what the
 * script's writes did to it. The tests about places first fill the shared location store. The last
 * test works with a demo server and needs a signed-in user and loaded settings before its first
 * script.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ATTENDEE_TYPE, FIELD_DATATYPES } from '@/core/codes'
import {
  toTrackedReservation,
  type ReservationRecord,
} from '@/core/records/reservations/reservation'
import { serve, serveDemo } from '@/core/testing'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { FieldsVM } from './model/records/FieldsVM'
import { ReservationVM } from './model/records/ReservationVM'
import { runScript } from './runScript'

const nine = new Date(2026, 4, 6, 9)
/**
 * Months count from 0, so 4 is May. All times are local.
 */
const at = (hours: number, minutes = 0) => new Date(2026, 4, 6, hours, minutes)

/**
 * The host comes first among the attendees, which matters below: scripts get lists without the
 * host, so their index 0 is index 1 here.
 */
function makeReservation(fields: Partial<ReservationRecord> = {}) {
  return toTrackedReservation({
    startdate: nine,
    enddate: at(10),
    subject: 'Review',
    locations: [1],
    services: [2, 5],
    categories: [],
    attendees: [
      { userid: 7, attendeetype: ATTENDEE_TYPE.HOST },
      { userid: 8, attendeetype: ATTENDEE_TYPE.REQUIRED },
    ],
    ...fields,
  })
}

/** What a script hands to `exec`. */
function answerOf(
  code: string,
  reservation = makeReservation(),
  locations = reservation.locations,
) {
  // Only the first call of `exec` settles the promise. An error that the script throws at once
  // rejects it, and a script that never calls `exec` lets the test run into its timeout.
  return new Promise((exec) => {
    const rule = { id: 1, name: 'Rule', code, ruletype: 1, message: 'No', locations: [3] } as const
    // `as const` keeps `ruletype` a literal but makes `locations` a readonly tuple, so a plain
    // array takes its place.
    const given = { ...rule, locations: [3] }
    runScript(given, { reservation: new ReservationVM(reservation, locations), locations, exec })
  })
}

// Some results are easy to break. A month after 31 January is 28 February, yet a year after 29
// February 2024 is 1 March 2025. `indexOf` finds the text "2" at the number 2, and `compare` holds
// nested arrays equal at two levels but not at seven. `services` turns "4" into a number and drops
// "x" and the second 3. `hasService` returns an index, so 0 means found and -1 means missing. An
// end 3,600,000 ms after the start gives a duration of 60 minutes.
test.each<[string, unknown]>([
  ['exec([message, ruleLocations[0], ruleServices])', ['No', 3, undefined]],
  ['undeclared = 1; exec(undeclared)', 1],
  ['exec(df.dateDiff(new Date(2026,0,31), new Date(2026,1,1), "months"))', 1],
  ['exec(df.addMonths(new Date(2026,0,31,8), 1))', new Date(2026, 1, 28, 8)],
  ['exec(df.addYears(new Date(2024,1,29), 1))', new Date(2025, 2, 1)],
  [
    'exec(df.format(reservation.startDate(), dateFormat() + " " + timeFormat()))',
    '06/05/2026 09:00',
  ],
  ['exec(vx3.arrayFunctions.indexOf([1, 2], "2"))', 1],
  ['exec(vx3.arrayFunctions.compare([[1]], [[1]]))', true],
  ['exec(vx3.arrayFunctions.compare([[[[[[[1]]]]]]], [[[[[[[1]]]]]]]))', false],
  ['exec(kendo.format("{0}-{1}", "a", "b") + kendo.format("{0}"))', 'a-b{0}'],
  [
    'exec([new VelandraMath(), VelandraMath()].map(function (m) { return m.distanceBetweenTwoPoints(0, 0, 3, 4) }))',
    [5, 5],
  ],
  [
    'exec(typeof new window.userVM().getGroups + typeof new locationVM().search)',
    'functionfunction',
  ],
  ['exec(reservationVM.fn.get("occurrenceDate"))', ''],
  ['exec(typeof reservationVM().startDate() + new reservationVM().isNew())', 'objecttrue'],
  // Reservations
  ['exec(reservation.services([3, "4", "x", 3]))', [3, 4]],
  [
    'exec([reservation.hasService(2), reservation.hasService({ serviceid: "5" }), reservation.hasService(9)])',
    [0, 1, -1],
  ],
  ['exec(reservation.host())', 7],
  ['exec(reservation.getAttendees().map(function (a) { return a.userid }))', [8]],
  ['reservation.loadRecurrenceDates(exec)', [nine]],
  ['exec(reservation.recurrence().isSeries())', false],
  ['exec(reservation.original.selectedLocations())', [1]],
  [
    `var row = { startDate: '/Date(0)/', endDate: '/Date(3600000)/', locations: [{ id: 4 }] }
    var read = reservation.parseDbObject(row)
    exec([read.startDate(), read.duration(), read.selectedLocationIds()])`,
    [new Date(1970, 0, 1), 60, [4]],
  ],
])('%s', async (code, expected) => {
  expect(await answerOf(code)).toEqual(expected)
})

test('single values change after the step that wrote them, lists at once', async () => {
  const reservation = makeReservation()
  // `get` after `set` still reads the old subject, and `startDate` with an argument returns the
  // old start. `addLocation` shows at once, so the ids already include 4.
  const code = `
    reservation.set('subject', 'Party')
    var before = [reservation.get('subject'), reservation.startDate(new Date(2026, 4, 6, 8))]
    reservation.addLocation({ id: 4 })
    exec(before.concat(reservation.selectedLocationIds()))`
  // `concat` flattens the ids into the list, hence four values instead of two and an array.
  expect(await answerOf(code, reservation)).toEqual(['Review', nine, 1, 4])
  // By the time the answer is awaited, the delayed writes have arrived. The end moved along with
  // the start, from 10:00 to 9:00.
  expect(reservation).toMatchObject({ subject: 'Party', startdate: at(8), enddate: at(9) })
})

// Each case starts from 9:00 to 10:00. An end at 8:00 pulls the start to 7:00 and a start at 8:00
// takes the end to 9:00, so the hour in between stays. A start at 9:30 or an end at 11:00 leaves
// the other end alone and changes the length. Dates and durations may also be given as text.
test.each<[string, Date, Date]>([
  ['startDate(new Date(2026, 4, 6, 9, 30))', at(9, 30), at(10)],
  ['endDate(new Date(2026, 4, 6, 8))', at(7), at(8)],
  ['startDate("2026-05-06T08:00")', at(8), at(9)],
  ['endDate(new Date(2026, 4, 6, 11))', nine, at(11)],
  ['duration("90")', nine, at(10, 30)],
])('%s moves the other end only when it must', async (call, startdate, enddate) => {
  const reservation = makeReservation()
  await answerOf(`reservation.${call}; exec()`, reservation)
  expect(reservation).toMatchObject({ startdate, enddate })
})

test('what a script does to an attendee stays its own, but for the way of taking part', async () => {
  const reservation = makeReservation()
  const code = `
    var guest = reservation.getAttendees()[0]
    guest.attendeetype = 3
    exec([guest.location('x'), guest.location('2')])`
  // 'x' isn't a number and gives undefined, while '2' is stored as the number 2.
  expect(await answerOf(code, reservation)).toEqual([undefined, 2])
  // The script's guest is user 8, at index 1 here. Its type stays 2 although the script assigned
  // 3; only the location reaches the reservation.
  expect(reservation.attendees[1]).toMatchObject({ attendeetype: 2, physicallocation: 2 })
})

test('custom fields', async () => {
  const source = [1, 2, 4].map((id) => ({ id, text: `No. ${id}` }))
  // The value 5 is 1 + 4, so it stands for the choices with these two ids and leaves out 2.
  const reservation = makeReservation({
    fieldvalues: [
      { fieldname: 'extras', datatype: 17, value: 5, source },
      { fieldname: 'due', datatype: 1, value: '2026-05-06T00:00:00.000Z' },
    ],
  })
  // `before` is read ahead of the writes and so holds the old choices. `set` returns the values
  // again, which allows the chain.
  const code = `
    var fields = reservation.fields(), values = fields.get('values')
    var before = [fields.getFieldText('extras'), values.due]
    values.set('extras', 1).set('new', 'x')
    exec(before)`
  // The stored UTC midnight reaches the script as local midnight of the same day.
  expect(await answerOf(code, reservation)).toEqual(['No. 1, No. 4', new Date(2026, 4, 6)])
  // Reading `due` as a date leaves its stored text alone, and setting the unknown name `new`
  // appends a field.
  expect(reservation.fieldvalues.map(({ value }) => value)).toEqual([
    1,
    '2026-05-06T00:00:00.000Z',
    'x',
  ])
})

// A form holds several choices as an array of texts instead of one sum, so both shapes must lead
// to the same words. Without a choice the result is null, not an empty text.
test.each<[string, number, unknown, string | null]>([
  ['several choices just made in a form', FIELD_DATATYPES.BITWISE, ['1', '4'], 'No. 1, No. 4'],
  ['one choice', FIELD_DATATYPES.LIST, 3, 'No. 3'],
  ['no choice', FIELD_DATATYPES.LIST, null, null],
])('a field says in words: %s', (_, datatype, value, text) => {
  const source = [1, 2, 3, 4].map((id) => ({ id, text: `No. ${id}` }))
  const fields = new FieldsVM([{ fieldname: 'extras', datatype, value, source }])
  expect(fields.getFieldText('extras')).toBe(text)
})

test('a place knows its working days and its free times', async () => {
  const settings = [
    { id: 'WorkingDays', value: '0' },
    { id: 'StartOfDay', value: '07:30' },
  ]
  useLocationInfoStore().updateCache([{ id: 1, name: 'Desk', settings, pids: [9, 5] }])
  // The answer waits for a microtask, so that a delayed write of the name would show. It doesn't:
  // the name stays 'Desk'.
  const code = `
    var place = reservation.locations()[0], day = new Date(2026, 4, 6, 12)
    place.name = 'Changed'
    Promise.resolve().then(function () {
      exec([place.name, place.get('id'), place.parentId, place.isChildOf(5), place.isWorkingDay(day),
        place.snapToNextWorkingDay(day, true).getTime(), place.localStartOfDay(day)])
    })`
  // The first of `pids` is the parent, but `isChildOf` accepts the later 5 as well. With no
  // working day to be found, `snapToNextWorkingDay` returns a date with time 0.
  expect(await answerOf(code)).toEqual(['Desk', 1, 9, true, false, 0, at(7, 30)])

  const free = `
    function taken(from, to) {
      return { startDatePlusPrepTime: function () { return new Date(2026, 4, 6, from) },
        endDatePlusCleanupTime: function () { return new Date(2026, 4, 6, to) } }
    }
    var place = locationVM.convertToLocationVM({ locationid: 7 })
    place.availability = [taken(9, 10), taken(11, 12), taken(13, 14)]
    place.availabilityStart = new Date(2026, 4, 6, 9)
    place.availabilityEnd = new Date(2026, 4, 6, 13)
    Promise.resolve().then(function () { exec([place.id, place.nextAvailableDate()]) })`
  expect(await answerOf(free)).toEqual([7, at(12)])
})

test('places are told apart by what they hold, and without working days of their own have mine', async () => {
  useLocationInfoStore().updateCache([
    { id: 1, name: 'Desk', settings: [{ id: 'WorkingDays', value: '' }] },
    { id: 2, name: 'Room' },
  ])
  const code = `
    var places = reservation.locations(), again = reservation.locations()
    exec([vx3.arrayFunctions.indexOf(places, again[1]), vx3.arrayFunctions.compare(places, again),
      places[0].workingDays() === vx3.settingsService.workingDays()])`
  // The index 1 shows that 'Desk' wasn't mistaken for 'Room'; if all places counted as equal, it
  // would be 0.
  expect(await answerOf(code, makeReservation({ locations: [1, 2] }))).toEqual([1, true, true])
})

test('scripts that wait for an answer may say fail', async () => {
  // The failing status makes `getGroups` reject, so `exec` gets its value from `fail`, which
  // `runScript` adds to promises as another name for `catch`.
  serve('GetGroups', 500)
  expect(await answerOf('userVM.getGroups(exec).fail(function (e) { exec(e.message) })')).toBe(
    'Status 500',
  )
})

test('reading the login token outside of a request is told to its author', async () => {
  const warn = vi.spyOn(console, 'error').mockImplementation(() => {})
  await answerOf('exec(vx3.loginService.logintoken)')
  // One message is expected, and it names the script: `runScript` hands the rule's name to the
  // login service before the script starts.
  expect(warn.mock.calls).toEqual([[expect.stringContaining('\nLayer: Rule.')]])
})

test('a script asks the booking server', async () => {
  await serveDemo()
  await signInToDemo()
  await useSettingsStore().initSettings()
  const ask = (code: string) => answerOf(code)

  // At night, when nobody has the room.
  const found = `var night = new Date(new Date().setHours(3, 0, 0, 0))
  locationVM.search('compass', function (list, index, more) {
    locationVM.loadLocationsByIds([list[0].id], function (rows) { exec([list[0].get('name'), rows[0].name, more]) })
  }, null, null, [], night, night, null, 0, false, null, [])`
  // Since `exec` counts once, this sees the first callback of the search, whatever follows it.
  expect(await ask(found)).toEqual(['Compass', 'Compass', true])
  // The second search is served from the cache.
  expect(await ask(found)).toEqual(['Compass', 'Compass', false])
  const user = `userVM.getUsersById([1], function (users) { exec([users[0].name, users[0].groups]) })`
  expect(await ask(user)).toEqual(['Mira Oduya', [2]])
  expect(
    await ask(
      `new serviceVM().getAll(function (all) { exec([all[0].serviceid, all[0].get('name')]) })`,
    ),
  ).toEqual(['1', 'Video call'])
  // The name is matched without regard to case and outer spaces. The unknown 'none' adds nothing
  // and doesn't break the chain.
  expect(
    await ask(
      `reservation.addCategory(' CONFIDENTIAL').addCategory('none'); exec(reservation.categories())`,
    ),
  ).toEqual([3])
  const settings = `var settings = vx3.settingsService.settings
    settings.getLocationFilters2().then(function (fields) {
      exec([settings.workingdays, settings.allSettings.categories[2].name, fields.length > 0])
    })`
  expect(await ask(settings)).toEqual([62, 'Confidential', true])
  const series = makeReservation({
    reservationrecurrence: { recurrencetype: 1, frequency: 1, endafter: 2 },
  })
  const dates = await answerOf('reservation.loadRecurrenceDates(exec)', series)
  // `endafter` counts the first occurrence too, so 2 gives the day itself and the next one.
  expect(dates).toEqual([nine, new Date(2026, 4, 7, 9)])
  const busy = `var now = new Date()
    reservation.getReservationsByUserIdsBetweenDates(df.addDays(now, -7), df.addDays(now, 7), [1], function (rows) {
      exec(rows.filter(function (row) { return row.startDate() < row.endDate() && row.getHosts().length }).length)
    })`
  // The window moves with today's date, so the test asks for a lower bound instead of an exact
  // number.
  expect(await ask(busy)).toBeGreaterThan(5)
})

// Scripts don't run in strict mode, so assigning to an undeclared name creates a global, which
// would otherwise outlive its test.
beforeEach(() => {
  Reflect.deleteProperty(globalThis, 'undeclared')
})
