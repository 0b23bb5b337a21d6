/*
 * Lets a script read and change one reservation, and ask the server for related data. The record
 * may use either of two spellings for a value, such as `startdate` or `startDate`; the accessors
 * hide this and write to the spelling in use. Apart from the wrappers, the record is the shared
 * state: the methods for places, services, categories and attendees edit its lists directly.
 * `original` is set in the constructor, so a script can compare the reservation with how it was.
 * Methods that wait for the server hand their result to a callback.
 */
import { ATTENDEE_TYPE, RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { convertDateToASPNET, toZoneWallClock, zonedWallClockToUtc } from '@/core/dates/dates'
import {
  getReservations,
  getReservationsByUserIdsBetweenDates,
} from '@/core/endpoints/legacyReservations'
import { getRecurrenceInstances } from '@/core/endpoints/reservationChanges'
import type { AttendeeRecord } from '@/core/records/people/attendee'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6Request } from '@/core/records/reservations/saveRequest'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useServiceInfoStore } from '@/places/serviceInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { createAttendeeVM, toAttendee } from './attendeeVM'
import type { Callback } from '../callback'
import { dateFunctions } from '../dateFunctions'
import { FieldsVM } from './FieldsVM'
import { ianaZone } from '@/profile/ianaZone'
import { createLocationVM } from './locationVM'
import { createRecurrenceVM } from './recurrenceVM'
import { scriptService } from './serviceVM'
import { fromLegacyReservation, toLegacyReservation } from './toLegacyReservation'
import { postToService } from '../webServiceRequest'
import { writeLater } from '../writeLater'

/** The field names that legacy records use. */
interface OtherNames {
  startDate?: Date
  endDate?: Date
  timeZone?: string
  showTimeAsFree?: boolean
  occurrenceDate?: Date
  preparationTime?: number
  cleanupTime?: number
  /** The occurrence of a series that was asked for. */
  requestedID?: string
  requestedOccurrenceDate?: Date
  /** In a form, the values before editing. */
  original?: Pick<ReservationOccurrence, 'locations' | 'services'>
}

const MINUTE = 60_000

/**
 * The script API for the reservation being checked. Scripts change the record itself: lists at
 * once, single values in a microtask (see `writeLater`).
 */
export class ReservationVM {
  private readonly record: ReservationOccurrence & OtherNames
  private readonly recurrenceVM
  private fieldsVM?: FieldsVM
  readonly original

  /** If given, `locationIds` replace the record's places in `locations()`. */
  constructor(
    record: ReservationOccurrence,
    private readonly locationIds?: readonly number[],
  ) {
    this.record = record
    // Passes a function rather than two dates, so that the times can be read afresh after a script
    // has moved them.
    this.recurrenceVM = createRecurrenceVM(record.reservationrecurrence, () => ({
      start: this._startDate,
      end: this._endDate,
    }))
    // Prefers the values from before editing if the record has them. The places are copied because
    // `addLocation` and `removeLocation` change the record's array in place. Of the services just
    // the count is kept: two services give `{ length: 2 }`.
    const { locations, services } = this.record.original ?? record
    const _selectedLocations = [...locations]
    const _services = { length: services.length }
    const _startDate = new Date(this._startDate)
    this.original = {
      _selectedLocations,
      _services,
      _startDate,
      selectedLocations: () => _selectedLocations,
      services: () => _services,
      startDate: () => _startDate,
    }
  }

  get fn() {
    return this
  }
  get id() {
    return this.record.id
  }
  get approved() {
    return this.record.approved
  }
  get requestedID() {
    return this.record.requestedID
  }
  get _startDate(): Date {
    return this.record.startdate ?? this.record.startDate
  }
  set _startDate(date: Date) {
    // Picks the name that the getter reads first. With both names present, a value written to
    // `startDate` would stay hidden behind `startdate`. Unlike `startDate()`, this leaves the end
    // alone.
    writeLater(this.record, this.record.startdate ? 'startdate' : 'startDate', date)
  }
  get _endDate(): Date {
    return this.record.enddate ?? this.record.endDate
  }
  set _endDate(date: Date) {
    writeLater(this.record, this.record.enddate ? 'enddate' : 'endDate', date)
  }
  set showTimeAsFree(isFree: boolean) {
    if (isFree === this.get('showTimeAsFree')) return
    // Tests for the name with `in`, not for its value, because `false` is a normal value here.
    writeLater(
      this.record,
      'showtimeasfree' in this.record ? 'showtimeasfree' : 'showTimeAsFree',
      isFree,
    )
  }
  get _locations() {
    return this.locations()
  }
  get _services() {
    return this.services()
  }
  get _recurrence() {
    return this.recurrence()
  }
  get _orders() {
    return this.orders()
  }

  /**
   * Answers for the listed names; any other name gives null, even if the record has a field of
   * that name.
   */
  get(key: string): unknown {
    const { record } = this
    switch (key) {
      case 'original':
        return this.original
      case '_rules':
        return []
      case 'showTimeAsFree':
        return record.showtimeasfree ?? record.showTimeAsFree
      case 'occurrenceDate':
        return record.occurrencedate || record.occurrenceDate || ''
      case 'timeZone':
        return record.timezone ?? record.timeZone
      case 'cleanupTime':
        return record.cleanupTime ?? record.customcleanuptime
      case 'preparationTime':
        return record.preparationTime ?? record.custompreparationtime
      case 'id':
      case 'checkedinby':
      case 'subject':
      case 'privacy':
      case 'terminated':
        return record[key]
      default:
        return null
    }
  }

  /**
   * The two dates go through `startDate()` and `endDate()`, so the other end may move as well.
   * Names that aren't listed are ignored.
   */
  set(key: string, value: unknown) {
    switch (key) {
      case '_startDate':
        this.startDate(value as Date)
        break
      case '_endDate':
        this.endDate(value as Date)
        break
      case 'showTimeAsFree':
        this.showTimeAsFree = value as boolean
        break
      case 'approved':
      case 'subject':
      case 'privacy':
        this.change(key, value)
        break
      case 'preparationTime':
        this.change('custompreparationtime', value)
        break
      case 'cleanupTime':
        this.change('customcleanuptime', value)
        break
    }
  }

  private change(field: keyof ReservationOccurrence, value: unknown) {
    if (this.record[field] !== value) writeLater(this.record, field, value)
  }

  /** Setting a start at or before the current one also moves the end, keeping the duration. */
  startDate(value?: Date | number | string) {
    // Reads both times before writing, as the duration has to come from the old ones. The return
    // value is a copy of the start before the call, so changing it doesn't touch the record.
    const [start, end] = [this._startDate, this._endDate]
    if (value) {
      const date = new Date(value)
      this._startDate = date
      // With 10:00 to 11:00, a new start of 9:00 moves the end to 10:00. A new start of 10:30
      // leaves the end at 11:00.
      if (date <= start) this._endDate = shifted(date, end.getTime() - start.getTime())
    }
    return new Date(start)
  }

  /** Setting an end at or before the start also moves the start, keeping the duration. */
  endDate(value?: Date | number | string) {
    const [start, end] = [this._startDate, this._endDate]
    if (value) {
      const date = new Date(value)
      this._endDate = date
      // The difference is negative here, so the start lands before the new end: with 10:00 to
      // 11:00, an end of 9:30 gives a start of 8:30.
      if (date <= start) this._startDate = shifted(date, start.getTime() - end.getTime())
    }
    return new Date(end)
  }

  duration(minutes?: unknown) {
    // Accepts numeric text, so "45" puts the end 45 minutes after the start. Without an argument
    // this is NaN, which fails the test below, as do 0 and negative numbers; the method then just
    // reads.
    const wanted = parseInt(String(minutes), 10)
    if (wanted > 0) this._endDate = shifted(this._startDate, wanted * MINUTE)
    // The write above waits for a microtask, so a call that sets the duration still returns the
    // old one.
    return dateFunctions.dateDiff(this._startDate, this._endDate)
  }

  UtcStartDate() {
    // Reads the start as wall clock time in the reservation's own zone, not in that of the
    // browser.
    return this.findUtcTime(this._startDate, this.get('timeZone') as string)
  }

  UtcEndDate() {
    return this.findUtcTime(this._endDate, this.get('timeZone') as string)
  }

  makeLocalTime(date: Date, zone?: string) {
    return toZoneWallClock(date, ianaZone(zone))
  }

  findUtcTime(date: Date, zone?: string) {
    return zonedWallClockToUtc(date, ianaZone(zone))
  }

  /**
   * Moves the start back by the preparation time: 10:00 with 15 minutes gives 9:45. A missing time
   * counts as 0.
   */
  startDatePlusPrepTime() {
    return shifted(this._startDate, -(this.record.custompreparationtime || 0) * MINUTE)
  }

  endDatePlusCleanupTime() {
    return shifted(this._endDate, (this.record.customcleanuptime || 0) * MINUTE)
  }

  startDateOnly() {
    console.log('implement')
    return ''
  }

  /** Raises the preparation time to at least `minutes`. */
  accomodatePrep(minutes: unknown) {
    this.makeRoom('custompreparationtime', minutes)
  }

  accomodateCleanup(minutes: unknown) {
    this.makeRoom('customcleanuptime', minutes)
  }

  private makeRoom(field: 'custompreparationtime' | 'customcleanuptime', minutes: unknown) {
    // Raises but doesn't lower: with 15 minutes set, 10 changes nothing and 30 is written. Values
    // that aren't numbers are ignored, including numeric text.
    if (typeof minutes === 'number' && minutes > this.record[field]) {
      writeLater(this.record, field, minutes)
    }
  }

  locations() {
    const { getCachedLocation } = useLocationInfoStore()
    return (this.locationIds ?? this.record.locations).map((id) =>
      createLocationVM(getCachedLocation(id)),
    )
  }

  selectedLocations() {
    return this.locations()
  }

  /**
   * Reads the record's own places even if `locationIds` was given, so the result can differ from
   * `locations()`.
   */
  selectedLocationIds() {
    return [...this.record.locations]
  }

  addLocation(location: unknown) {
    // Takes an id or a record with an `id`. A place that is already in the list isn't added twice.
    add(this.record.locations, idOf(location, 'id'))
  }

  removeLocation(location: unknown) {
    remove(this.record.locations, idOf(location, 'id'))
  }

  async getReservationsBetweenDates(
    start: Date,
    end: Date,
    locationIds: number[],
    callback?: Callback,
  ) {
    // The server is asked for whole days, at least one: 9:00 to 11:00 rounds to 0 days and becomes
    // 1. The filter below then drops rows that start at 11:00 or later.
    const days = Math.max(1, dateFunctions.dateDiff(start, end, 'days'))
    const answer = await getReservations(start, days, locationIds)
    const rows = (answer.reservationOccurrences ?? [])
      .map(toLegacyReservation)
      .filter(({ _startDate }) => _startDate < end)
    callback?.(rows)
    return rows
  }

  async getReservationsByUserIdsBetweenDates(
    from: Date,
    to: Date,
    userIds: number[],
    callback?: Callback,
  ) {
    const answer = await getReservationsByUserIdsBetweenDates(from, to, userIds)
    const rows = answer.map(toLegacyReservation)
    callback?.(rows)
    return rows
  }

  services(list?: unknown[]) {
    const { services } = this.record
    if (Array.isArray(list)) {
      // Empties the record's own array before `list` is read. The method returns a copy, so a
      // script can pass an earlier result back in without losing it.
      services.length = 0
      for (const id of list) this.addService(id)
    }
    return [...services]
  }

  /**
   * Returns a position, not a boolean: 0 for the first service and -1 if the reservation doesn't
   * have it.
   */
  hasService(service: unknown) {
    return this.record.services.indexOf(wholeNumber(idOf(service, 'serviceid')))
  }

  addService(service: unknown) {
    const id = wholeNumber(idOf(service, 'serviceid'))
    // Skips anything that doesn't begin with a whole number, so NaN can't get into the list.
    if (!Number.isNaN(id)) add(this.record.services, id)
  }

  removeService(service: unknown) {
    remove(this.record.services, wholeNumber(idOf(service, 'serviceid')))
  }

  async getAvailableServices(callback?: Callback) {
    // The services are handed over through the callback alone, so without one there is nothing to
    // load.
    if (!callback) return
    const services = Object.values(await useServiceInfoStore().getServices())
    callback(services.map((service) => scriptService(service, service.id)))
  }

  /** The services that the reservation's places offer. */
  async getAvailableServicesCheckPermissions(callback?: Callback) {
    const services = Object.values(await useServiceInfoStore().getServices())
    // A service without a list of places is offered everywhere; otherwise one shared place is
    // enough. A reservation for places 3 and 4 gets a service offered at 4 and 9.
    const offered = services.filter(
      ({ locations }) =>
        !locations?.length || locations.some((id) => this.record.locations.includes(id)),
    )
    callback?.(offered.map((service) => scriptService(service, service.id)))
  }

  /**
   * Returns the record's own value, not a copy as `services()` and `categories()` do.
   */
  orders() {
    return this.record.orders
  }

  categories(list?: number[]) {
    if (Array.isArray(list)) this.record.categories = [...list]
    return [...this.record.categories]
  }

  hasCategory(category: unknown) {
    const id = this._getCategoryId(category)
    // 0 stands for an unknown category, so it is ruled out before the lookup.
    return id !== 0 && this.record.categories.includes(id)
  }

  addCategory(category: unknown) {
    const id = this._getCategoryId(category)
    if (id) add(this.record.categories, id)
    return this
  }

  removeCategory(category: unknown) {
    const id = this._getCategoryId(category)
    if (id) this.record.categories = this.record.categories.filter((other) => other !== id)
    return this
  }

  categoryObjects() {
    return useSettingsStore().getCategoryObjectsById(this.record.categories)
  }

  /** The id of a category given by name, id or record; 0 for none. */
  _getCategoryId(category: unknown): number {
    // Looks up text by name, ignoring case and outer spaces, unless it is a whole number: "12" is
    // taken as an id at the end of the method.
    if (typeof category === 'string' && !/^-?\d+$/.test(category)) {
      const wanted = category.trim().toLowerCase()
      const { categories } = useSettingsStore()
      return categories.find(({ name }) => name.trim().toLowerCase() === wanted)?.id ?? 0
    }
    if (typeof category === 'object' && category) {
      const { id, name } = category as { id?: unknown; name?: unknown }
      // An object counts as a category only with both a name and a numeric id.
      return name && typeof id === 'number' ? id : 0
    }
    return wholeNumber(category) || 0
  }

  /**
   * Gives the plain records, hosts included, whereas `getAttendees` and `getHosts` split them by
   * type and wrap them.
   */
  attendees(list?: AttendeeRecord[]) {
    if (Array.isArray(list)) this.record.attendees = list.map(toAttendee)
    return [...this.record.attendees]
  }

  selectedAttendees() {
    return this.attendees()
  }

  getAttendees() {
    return this.record.attendees
      .filter(({ attendeetype }) => attendeetype !== ATTENDEE_TYPE.HOST)
      .map(createAttendeeVM)
  }

  getHosts() {
    return this.record.attendees
      .filter(({ attendeetype }) => attendeetype === ATTENDEE_TYPE.HOST)
      .map(createAttendeeVM)
  }

  /** The host with that user id, or the first host if no id is given. */
  getHost(userid?: number) {
    return this.getHosts().find((host) => !userid || host.userid === userid) ?? null
  }

  /**
   * Searches attendees of every type and returns the plain record, not a wrapper as `getHost`
   * does. Without an id, the first attendee matches.
   */
  getAttendeeInviteeOrHost(userid?: number) {
    return this.record.attendees.find((attendee) => !userid || attendee.userid === userid) ?? null
  }

  host() {
    const host = this.record.attendees.find(
      ({ attendeetype }) => attendeetype === ATTENDEE_TYPE.HOST,
    )
    return host?.user?.name ?? host?.userid ?? ''
  }

  recurrence() {
    return this.recurrenceVM
  }

  async loadLatestStartDate(callback?: Callback) {
    // A single reservation needs no request: its own start is the answer, and the callback runs
    // before the method returns.
    if (this.recurrenceVM.isSeries()) return this.recurrenceVM.loadLatestStartDate(callback)
    callback?.(this.startDate())
  }

  async loadRecurrenceDates(callback?: Callback) {
    if (this.recurrenceVM.isSeries()) return this.recurrenceVM.loadRecurrenceDates(callback)
    callback?.([this.startDate()])
  }

  /** All occurrences of the series, with their exceptions applied. */
  async loadRecurrenceInstances(callback?: Callback) {
    const rows = await getRecurrenceInstances(buildSave6Request(this.record))
    const instances = rows.map((row) => {
      // Compares timestamps, because two `Date` objects are equal under `===` only if they are the
      // same object.
      const changed = this.record.exceptions.find(
        (exception) => exception.occurrenceDate.getTime() === row.occurrenceDate.getTime(),
      )
      // The exception's values override those of the row, but `occurrenceDate` stays as the key.
      // If Monday's occurrence was moved to Tuesday, it keeps Monday there and has Tuesday in
      // `startDate`.
      return {
        ...row,
        ...(changed && {
          cleanupTime: changed.cleanupTime ?? changed.customcleanuptime,
          preparationTime: changed.preparationTime ?? changed.custompreparationtime,
          startDate: changed.startDate,
          endDate: changed.endDate,
          locations: changed.locations,
          skip: changed.skip,
        }),
      }
    })
    callback?.(instances)
  }

  fields() {
    // Kept for later calls, so that values set through one call of `fields()` show up in the next.
    this.fieldsVM ??= new FieldsVM(this.record.fieldvalues)
    return this.fieldsVM
  }

  isPermanent() {
    // The type is a set of flags, so this tests the one bit; other flags may be set along with it.
    return (this.record.reservationtype & RESERVATION_TYPE_FLAGS.PERMANENT) !== 0
  }

  isNew() {
    return !this.record.id
  }

  checkedIn() {
    return Boolean(this.record.checkedinby)
  }

  withinCheckInPeriod() {
    return false
  }

  hasChanges() {}

  checkIn(
    latitude: number,
    longitude: number,
    callback?: Callback,
    _reserved?: unknown,
    moveStart?: boolean,
  ) {
    const { requestedID, requestedOccurrenceDate, id } = this.record
    // The date has to belong to the id sent below: both come from the requested occurrence if
    // there is one, otherwise both from the record.
    const date = requestedID ? requestedOccurrenceDate : (this.get('occurrenceDate') as Date | '')
    const body = {
      token: useAuthkitStore().token,
      reservationId: requestedID || id,
      occurrenceDate: convertDateToASPNET(date),
      latitude,
      longitude,
      moveStart,
    }
    // The method returns before the answer arrives. If the request fails, the error is logged and
    // the callback isn't called.
    postToService(body, 'ReservationsWS', 'CheckIn2').then(
      (answer) => callback?.(this, answer),
      console.error,
    )
  }

  /** Wraps a copy of a legacy list row or another `ReservationVM`; by default, of this one. */
  parseDbObject(row: object = this) {
    const record = row instanceof ReservationVM ? row.record : fromLegacyReservation(row)
    // The new object isn't given `locationIds`, so its `locations()` shows the places in the
    // copied record.
    return new ReservationVM(copyReservation(record))
  }

  clone(row?: object) {
    // Without an argument, `undefined` sets off the default of `parseDbObject`, which copies this
    // reservation.
    return this.parseDbObject(row)
  }

  load2 = noLongerDone
  del = noLongerDone
  save = noLongerDone
  enrol = noLongerDone
}

/**
 * Sends nothing, but still calls the callback, without arguments, so a script that continues there
 * isn't left waiting.
 */
function noLongerDone(callback?: Callback) {
  console.log('rule needs to be updated')
  callback?.()
}

function shifted(date: Date, milliseconds: number) {
  // Builds a new date, so the one passed in, often the record's own, isn't changed.
  return new Date(new Date(date).getTime() + milliseconds)
}

/** Scripts pass either a record or its id. */
function idOf(entry: unknown, name: string): unknown {
  return typeof entry === 'object' && entry ? Reflect.get(entry, name) : entry
}

function wholeNumber(value: unknown) {
  // Ignores text after the digits and gives NaN if there are none at the start; callers deal with
  // NaN themselves.
  return parseInt(String(value), 10)
}

function add(list: unknown[], id: unknown) {
  if (!list.includes(id)) list.push(id)
}

function remove(list: unknown[], id: unknown) {
  // An entry may be an id or a record with that id. The first match is removed.
  const index = list.findIndex((entry) => entry === id || idOf(entry, 'id') === id)
  // Without this test, an index of -1 would make `splice` remove the last entry.
  if (index >= 0) list.splice(index, 1)
}
