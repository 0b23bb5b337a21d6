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
 * The reservation that a suggestion stands for, with the answers to the form's questions by the names
 * or ids of their fields. It is a new one, unless the suggestion changes one that exists.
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
  const given = Object.entries(answers).flatMap(([key, value]) => {
    const field =
      fields.find(({ fieldname }) => fieldname === key) ??
      fields.find(({ id }) => String(id) === key)
    return field ? [[String(field.id), value]] : []
  })
  return toTrackedReservation(
    {
      ...record,
      // The server may number its suggestions, too.
      id: reservationid ? String(reservationid) : undefined,
      timezone,
      utcstartdate: instantInZone(record.startdate, zone),
      utcenddate: instantInZone(record.enddate, zone),
      attendees: record.attendees?.map((attendee) => ({ ...attendee, selected: true })),
      fieldvalues: { ...Object.fromEntries(given), ...ownValues(record.fieldvalues) },
    },
    fields,
  )
}

/** The suggestion's own values win, but an empty one wipes no answer. */
function ownValues(values: Record<string, unknown> | FieldValue[] | null | undefined) {
  const entries = Array.isArray(values)
    ? values.map(({ id, value }) => [String(id), value] as const)
    : Object.entries(values ?? {})
  const isEmpty = (value: unknown) =>
    value == null || value === '' || (Array.isArray(value) && !value.length)
  return Object.fromEntries(entries.filter(([, value]) => !isEmpty(value)))
}

/** The suggestion with what the rules have made of its times and places. */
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
