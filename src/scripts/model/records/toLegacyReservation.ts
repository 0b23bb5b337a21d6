import { ATTENDEE_TYPE } from '@/core/codes'
import { convertASPNETtoDate } from '@/core/dates/dates'

interface Row {
  startDate?: unknown
  endDate?: unknown
  attendees?: { userid?: number; attendeetype?: number }[]
  locations?: { id: number }[]
  [field: string]: unknown
}

/** Adds the members that scripts expect to a row of a legacy reservation list, in place. */
export function toLegacyReservation(row: Row) {
  const start = convertASPNETtoDate(row.startDate as string)
  const end = convertASPNETtoDate(row.endDate as string)
  const selected = [...(row.locations ?? [])]
  return Object.assign(row, {
    _startDate: start,
    _endDate: end,
    startDate: () => start,
    endDate: () => end,
    getHosts: () =>
      (row.attendees ?? []).filter(
        ({ userid, attendeetype }) => userid && attendeetype === ATTENDEE_TYPE.HOST,
      ),
    _selectedLocations: selected,
    selectedLocations: () => selected,
    selectedLocationIds: () => selected.map(({ id }) => id),
  })
}

/** The reverse: reservation fields from a legacy row, with or without those members. */
export function fromLegacyReservation(legacy: object) {
  const row: Row = { ...legacy }
  const dates = ['startDate', 'endDate', 'occurrenceDate'].flatMap((name) => {
    const date = row[`_${name}`] ?? row[name]
    return date ? [[name, convertASPNETtoDate(date as string)]] : []
  })
  const locations = row.locations?.map((entry) => (typeof entry === 'object' ? entry.id : entry))
  return { ...row, ...Object.fromEntries(dates), locations }
}
