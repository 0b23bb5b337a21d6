/*
 * Checks how a script's result becomes one of three outcomes for a single place, and that the
 * planned reservation keeps its values.
 */
import { expect, test } from 'vitest'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { runLayerRule } from './runLayerRule'

test.each([
  ['exec(false); exec(true)', true, 'passes'],
  ['exec("No")', true, 'warns'],
  ['exec(true)', false, 'refuses'],
  ['exec(', false, 'passes'],
  ['exec(reservation.locations().length !== 1)', false, 'passes'],
])('%s', async (code, optional, outcome) => {
  const planned = toTrackedReservation({
    startdate: new Date(),
    enddate: new Date(),
    locations: [1, 2],
    subject: 'Review',
  })
  const rule = { id: 1, name: 'Rule', ruletype: 2, optional } as const
  // Wherever the script compiles, it writes before it answers, so the last expectation notices if
  // it worked on the original instead of a copy.
  const changing = `reservation.set('subject', 'Changed'); reservation.addLocation(3); ${code}`
  expect(await runLayerRule({ ...rule, code: changing }, 7, planned)).toBe(outcome)
  expect(planned).toMatchObject({ subject: 'Review', locations: [1, 2] })
})
