/*
 * Checks how a suggestion becomes a reservation and back: its id, its dates in two clocks, and the
 * merging of custom field values from the user's answers and the suggestion. Each test prepares
 * the demo first, because the conversion reads the fields from the settings store.
 */
import { expect, test } from 'vitest'
import type { ChatSuggestion } from '@/core/records/chat'
import { serveDemo } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { suggestedReservation, withRulesChanges } from './suggestedReservation'

/**
 * `more` is spread last, so a test can override any default.
 */
function suggestion(more: Partial<ChatSuggestion['reservationsuggestion']> = {}): ChatSuggestion {
  return {
    w: 1,
    reservationsuggestion: {
      id: 'best',
      timezone: 'Eastern Standard Time',
      startdate: '2026-06-10T00:00:00.000Z',
      enddate: '2026-06-10T17:00:00.000Z',
      locations: [7],
      ...more,
    },
  }
}

async function prepare() {
  await serveDemo()
  await signInToDemo()
  await useSettingsStore().initSettings()
}

test('a suggestion is a new reservation by the clock of its place', async () => {
  await prepare()
  const reservation = suggestedReservation(suggestion())
  expect(reservation.id).toBe('')
  // Months count from zero, so this is 10 June at midnight on the local clock, whatever zone the
  // test runs in.
  expect(reservation.startdate).toEqual(new Date(2026, 5, 10))
  // Eastern time is four hours behind UTC in June, so midnight there is 04:00 UTC.
  expect(reservation.utcstartdate?.toISOString()).toBe('2026-06-10T04:00:00.000Z')
  // With no changes by rules, converting the dates back must give the very strings that came in.
  expect(withRulesChanges(suggestion(), reservation)).toEqual(suggestion())
  expect(suggestedReservation(suggestion({ reservationid: 48 })).id).toBe('48')
})

test('answers that name no field find theirs by id', async () => {
  await prepare()
  const [field] = useSettingsStore().fields
  if (!field) throw new Error('There are no fields')
  // The key 99999 matches neither a name nor an id, so its answer is dropped.
  const { fieldvalues } = suggestedReservation(suggestion(), { [field.id]: 'mine', 99999: 'x' })
  expect(fieldvalues).toMatchObject([{ id: field.id, value: 'mine' }])
})

test('answers find their fields by name, and an empty value of the suggestion wipes none', async () => {
  await prepare()
  const [first, second] = useSettingsStore().fields
  if (!first || !second) throw new Error('There are no fields')
  const answers = { [first.fieldname]: 'mine', [second.fieldname]: 'mine', unknown: 'x' }
  // Answers are keyed by name and these values by id, but both are merged by id. The empty string
  // is filtered out first, so "mine" survives for the first field, while "theirs" replaces it for
  // the second.
  const given = { [first.id]: '', [second.id]: 'theirs' }
  const { fieldvalues } = suggestedReservation(suggestion({ fieldvalues: given }), answers)
  expect(fieldvalues.map(({ fieldname, value }) => [fieldname, value])).toEqual([
    [first.fieldname, 'mine'],
    [second.fieldname, 'theirs'],
  ])
})
