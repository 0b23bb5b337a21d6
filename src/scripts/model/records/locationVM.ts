import { getLocationList } from '@/core/endpoints/places'
import type { LocationRecord } from '@/core/records/places/location'
import { copyRecord } from '@/core/records/recordCopy'
import { useLocationFiltersStore } from '@/places/locationFiltersStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { arrayFunctions } from '../arrayFunctions'
import type { Callback } from '../callback'
import { convertLocationRow, type LocationRow } from './convertLocationRow'
import { FieldsVM } from './FieldsVM'
import { ianaZone } from '@/profile/ianaZone'
import { locationSearch, unpackSearchLocations } from '../locationSearch'
import { scriptView, type ScriptView } from '../scriptView'
import { todayAtTime, utcAtTimeOfDay, withTimeOfDay } from '../timeOfDay'
import { nextWorkingDay, type WorkingDays } from '../workingDay'
import { writeLater } from '../writeLater'

/** The parts of a blocking reservation that the availability code uses. */
interface Blocking {
  startDatePlusPrepTime(): Date
  endDatePlusCleanupTime(): Date
  clone?(): unknown
  _fake_blocking_reservation?: boolean
}

/** A place as the server sends it, or as `convertLocationRow` makes it from a search result. */
interface ScriptLocation extends Partial<Omit<LocationRecord, 'settings'>> {
  settings?: { id: string; value: unknown }[]
  calculated_address?: string | null
  _fields?: unknown[]
  _resourceTypes?: number[]
  selected?: unknown
  /** Only scripts set these. */
  availability?: Blocking[]
  availabilityStart?: Date
  availabilityEnd?: Date
}

/** The year that stands for "never free". */
const NEVER = 3000

/** The fields that `clone` copies. */
const clonedFields = [
  'id',
  'name',
  'locationtype',
  'displayorder',
  'preparationTime',
  'cleanupTime',
  'leadTime',
  'cleanupLead',
  'address',
  'latitude',
  'longitude',
  'selected',
  'imageurl',
  'addressComponents',
  'settings',
  'originalSettings',
  '_fields',
  '_resourceTypes',
  '_groups',
  'services',
  'loadoptions',
  'childhasfloorplan',
  'ancestorhasfloorplan',
  'relatedfloorplan',
  'directfloorplan',
  'subfloorplan',
  'floor',
  'floorplanid',
  'ownerid',
  'timezone',
  'pids',
  'availabilityStart',
  'availabilityEnd',
]

/**
 * The script API for a place. Without a record, scripts use it to search and load places. Cached
 * places are frozen, so writes to them are ignored.
 */
export function createLocationVM(record?: ScriptLocation | null) {
  function setting(name: string): unknown {
    return record?.settings?.find(({ id }) => id === name)?.value
  }

  function workingDays(): WorkingDays {
    const own = setting('WorkingDays')
    const days = own || own === 0 ? own : useSettingsStore().workingdays
    return Array.isArray(days) ? days : String(days)
  }

  const startText = () => String(setting('StartOfDay') || useSettingsStore().startofday)
  const endText = () => String(setting('EndOfDay') || useSettingsStore().endofday)
  const startOfDay = () => todayAtTime(startText())
  const endOfDay = () => todayAtTime(endText())

  const inOwnZone = (date = new Date(), time = startText()) =>
    utcAtTimeOfDay(date, time, ianaZone(record?.timezone))

  /** If there are no working days, returns the date itself, or the epoch with `noneFlag`. */
  function snapToNextWorkingDay(date: Date, noneFlag = false, depth = 0) {
    const none = noneFlag ? new Date(0) : new Date(date)
    return nextWorkingDay(date, workingDays(), depth) ?? none
  }

  /** The end of the last blocking reservation; gaps between them are not offered. */
  function nextAvailableDate() {
    const { availability, availabilityStart, availabilityEnd } = record ?? {}
    if (!availability || !availabilityStart || !availabilityEnd) return null
    let candidate = availabilityStart
    for (const reservation of availability) {
      const end = reservation.endDatePlusCleanupTime()
      if (reservation.startDatePlusPrepTime() < availabilityEnd && end > candidate) candidate = end
    }
    return candidate.getFullYear() === NEVER ? null : candidate
  }

  function copyFrom(source: ScriptView, withAvailability: boolean) {
    if (!record) return
    for (const name of clonedFields) {
      const value = source[name]
      writeLater(record, name, value === undefined ? value : copyRecord(value))
    }
    if (!withAvailability || !source.availability) return
    const reservations = (source.availability as Blocking[])
      .filter((reservation) => !reservation._fake_blocking_reservation)
      .map((reservation) => reservation.clone?.() ?? copyReservation(reservation))
    writeLater(record, 'availability', reservations)
  }

  /** Copies `source` into this place. Without a source, returns a copy of this place. */
  function clone(source?: ScriptView | ScriptView[], withAvailability = false): unknown {
    if (Array.isArray(source)) {
      return source.map((entry) => createLocationVM({}).clone(entry, withAvailability))
    }
    if (!source) return createLocationVM({}).clone(view, withAvailability)
    if (typeof source.get === 'function') copyFrom(source, withAvailability)
    else if (record && 'LocationID' in source) writeLater(record, 'id', Number(source.LocationID))
    return view
  }

  /** Loads the details of the places in the list that have only an id. */
  async function loadEmptyLocations(list: ScriptView[], callback?: Callback) {
    expectList(list)
    const empty = Array.from(list).filter(({ id, name }) => id && !name)
    if (!empty.length) return callback?.()
    const ids = [...new Set(empty.map(({ id }) => Number(id)))]
    const rows = await getLocationList(ids)
    for (const row of rows ?? []) {
      for (const place of empty.filter(({ id }) => Number(id) === row.id)) {
        const { selected, clone: fill } = place
        const loaded = createLocationVM({ ...convertLocationRow(row, toView), selected })
        if (typeof fill === 'function') fill(loaded)
      }
    }
    // In a microtask, so that `writeLater` has written the copied values first.
    queueMicrotask(() => callback?.(rows))
  }

  async function loadLocationsByIds(ids: number[], callback?: Callback) {
    expectList(ids)
    if (!callback) return
    callback(ids.length ? await getLocationList(Array.from(ids)) : null)
  }

  const members = {
    get fn() {
      return view
    },
    get address() {
      return record?.calculated_address || record?.coords?.address || record?.address
    },
    get parentId() {
      return record?.pids?.[0] ?? 0
    },
    get _fields() {
      return record?._fields ?? record?.fields ?? []
    },
    get _resourceTypes() {
      return record?._resourceTypes ?? record?.resourcetypes ?? []
    },
    get: (name: string) => view[name],
    /** Scripts compare lists of places by their JSON. */
    toJSON: () => record ?? {},
    fields: () => new FieldsVM(members._fields),
    resourceTypes: () => members._resourceTypes,

    startOfDay,
    endOfDay,
    localStartOfDay: (date = new Date()) => withTimeOfDay(date, startOfDay()),
    localEndOfDay: (date = new Date()) => withTimeOfDay(date, endOfDay()),
    UtcStartOfDay: (date?: Date) => inOwnZone(date),
    UtcEndOfDay: (date?: Date) => inOwnZone(date, endText()),
    workingDays,
    snapToNextWorkingDay,
    isWorkingDay: (date: Date) => snapToNextWorkingDay(date, true).getTime() === date.getTime(),

    async loadResourceTypes(callback?: Callback, errorCallback?: Callback) {
      try {
        callback?.(await useSettingsStore().getResourceTypes())
      } catch (error) {
        errorCallback?.(error)
      }
    },
    async loadLocationFilters(callback?: Callback) {
      callback?.(new FieldsVM(await useLocationFiltersStore().getLocationFilters2()))
    },

    nextAvailableDate,
    availableNowWithoutRestriction: () =>
      String(nextAvailableDate()) === String(record?.availabilityStart),
    isChildOf: (id: unknown) => arrayFunctions.exists(record?.pids, id),
    clone,
    loadEmptyLocations,
    loadLocationsByIds,
    convertToLocationVM: (rows: LocationRow | LocationRow[]) =>
      Array.isArray(rows) ? rows.map(toView) : toView(rows),
    getFromArray,
    unpackSearchLocations,
    ...locationSearch(toView, getFromArray),
  }
  const view: ScriptView = scriptView(members, record)
  return view as typeof members & ScriptView
}

function toView(row: LocationRow): ScriptView {
  return createLocationVM(convertLocationRow(row, toView))
}

/** The ids of a list of places, or only of the chosen ones. */
function getFromArray(list: { get(name: string): unknown }[], onlySelected = false): unknown[] {
  expectList(list)
  return Array.from(list)
    .filter((entry) => !onlySelected || entry.get('selected'))
    .map((entry) => entry.get('id'))
}

/** Shows an alert meant for the script's author, but doesn't stop the script. */
function expectList(value: unknown) {
  if (!arrayFunctions.isArray(value)) alert('arrayoflocvms must be an array')
}
