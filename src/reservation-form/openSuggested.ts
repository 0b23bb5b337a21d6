import { RECURRENCE_TYPES } from '@/core/codes'
import { go, noteWish } from '@/core/navigation'
import { isSame } from '@/core/records/recordCopy'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { readStored } from './draft/readStored'
import { useReservationDraft } from './draft/useReservationDraft'
import { isWholeSeries } from './series/isWholeSeries'

const FORM = { name: 'authenticated.reservation-form' }

/** What a suggestion may set beside its times, custom fields and recurrence. */
const suggestible = [
  'subject',
  'notes',
  'locations',
  'attendees',
  'categories',
  'services',
  'orders',
  'privacy',
  'showtimeasfree',
  'reservationtype',
  'custompreparationtime',
  'customcleanuptime',
] as const

/**
 * Opens the form with values that aren't saved yet. If they name an existing reservation, the form
 * gets the stored one, and the values as the person's changes. Rejects when that can't be read.
 */
export async function openSuggested(suggested: ReservationOccurrence) {
  if (!suggested.id) return go(FORM, { data: { reservation: suggested } })
  const isStillWanted = noteWish()
  // Read by its date alone: one occurrence may be suggested with the type of its series.
  const reservation = await readStored(
    copyReservation({ ...suggested, reservationrecurrence: null }),
  )
  if (isStillWanted())
    await go(FORM, { data: { reservation, changes: changesTo(reservation, suggested) } })
}

/** Fields that the suggestion leaves empty keep their stored values. */
function changesTo(stored: ReservationOccurrence, suggested: ReservationOccurrence) {
  const draft = useReservationDraft(stored, () => {})
  const empty = new ReservationOccurrence()
  for (const field of suggestible)
    if (!isSame(suggested[field], empty[field])) draft.change({ [field]: suggested[field] })
  const { startdate: start, enddate: end, timezone } = suggested
  draft.setTimes({ start, end, timezone })
  const isOneDate = stored.reservationrecurrence?.recurrencetype === RECURRENCE_TYPES.OCCURRENCE
  if (isWholeSeries(suggested) && !isOneDate)
    draft.change({ reservationrecurrence: suggested.reservationrecurrence })
  // Unassigns attendees from places that were replaced.
  draft.setLocations(draft.reservation.locations)
  for (const { fieldname, value } of suggested.fieldvalues) draft.setFieldValue(fieldname, value)
  return draft.reservation.changes
}
