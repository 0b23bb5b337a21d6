import { MIN_DATE } from '@/core/codes'
import { instantInZone, toServerIsoString } from '@/core/dates/dates'
import type { ChatSuggestion } from '@/core/records/chat'
import {
  normaliseReservationDates,
  toTrackedReservation,
  type FieldValue,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import { useSettingsStore } from '@/organisation/settingsStore'
import { ianaZone } from '@/profile/ianaZone'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/**
 * Builds the reservation for a suggestion. `answers` holds custom field values by field name or id.
 * The reservation is new unless the suggestion has a `reservationid`.
 */
export function suggestedReservation(
  { reservationsuggestion: suggested }: ChatSuggestion,
  answers: Record<string, unknown> = {},
): ReservationOccurrence {
  const { reservationid } = suggested
  const { fields } = useSettingsStore()
  const record = normaliseReservationDates(suggested)
  const timezone = record.timezone || (useAuthkitStore().timezone ?? null)
  const zone = ianaZone(timezone)
  const date = suggested.occurrencedate !== MIN_DATE && record.occurrencedate
  const given = Object.entries(answers).flatMap(([key, value]) => {
    const field =
      fields.find(({ fieldname }) => fieldname === key) ??
      fields.find(({ id }) => String(id) === key)
    return field ? [[String(field.id), value]] : []
  })
  return toTrackedReservation(
    {
      ...record,
      // The record's own `id` may be a suggestion's id, not a reservation's.
      id: reservationid ? String(reservationid) : undefined,
      timezone,
      utcstartdate: instantInZone(record.startdate, zone),
      utcenddate: instantInZone(record.enddate, zone),
      utcoccurrencedate: date ? instantInZone(date, zone) : null,
      attendees: record.attendees?.map((attendee) => ({ ...attendee, selected: true })),
      fieldvalues: { ...Object.fromEntries(given), ...ownValues(record.fieldvalues) },
    },
    fields,
  )
}

/** The suggestion's non-empty field values, which override the user's answers. */
function ownValues(values: Record<string, unknown> | FieldValue[] | null | undefined) {
  const entries = Array.isArray(values)
    ? values.map(({ id, value }) => [String(id), value] as const)
    : Object.entries(values ?? {})
  const isEmpty = (value: unknown) =>
    value == null || value === '' || (Array.isArray(value) && !value.length)
  return Object.fromEntries(entries.filter(([, value]) => !isEmpty(value)))
}

/** Copies the times and places that the rules have set back into the suggestion. */
export function withRulesChanges(
  suggestion: ChatSuggestion,
  { startdate, enddate, locations }: ReservationOccurrence,
): ChatSuggestion {
  return {
    ...suggestion,
    reservationsuggestion: {
      ...suggestion.reservationsuggestion,
      startdate: toServerIsoString(startdate),
      enddate: toServerIsoString(enddate),
      locations: [...locations],
    },
  }
}
