import { beforeEach, expect, test } from 'vitest'
import { serve } from '@/core/testing'
import { useSummaryActionsStore } from './summaryActionsStore'

const occurrenceDate = new Date(2026, 5, 10, 9)
const requestedOccurrenceDate = new Date(2026, 5, 17, 9)
const reservation = { id: '7', occurrenceDate, attendees: [{ userid: 2 }], locations: [4] }
const ofSeries = { ...reservation, requestedID: '8', requestedOccurrenceDate }
const requested = {
  token: '',
  reservationId: '8',
  occurrenceDate: `/Date(${Date.UTC(2026, 5, 17, 9)})/`,
}

beforeEach(() => void serve('GetUsersById', [{ id: 1 }]))

test.for([
  ['RC', 'CheckIn2', { ...requested, latitude: 0, longitude: 0, moveStart: false }],
  ['RA', 'Approve', requested],
  ['RE', 'EndNow', requested],
  ['CA', 'ConfirmAttendance', requested],
  [
    'EN',
    'enrol',
    { reservationid: '7', occurrencedate: '2026-06-17T09:00:00.000Z', locationid: 4 },
  ],
] as const)('a link with %s asks for %s', async ([code, path, body]) => {
  const asked = serve(path, { message: 'Done' })
  const actions = useSummaryActionsStore()
  actions.convertURLToObj(`fennoro://demo/${code}/7`)
  expect(await actions.executeAppropriateAction(ofSeries, 1)).toEqual({ message: 'Done' })
  expect(asked.map((request) => request.body)).toEqual([body])
})

test('other links, other texts and whoever takes part already ask for nothing', async () => {
  const actions = useSummaryActionsStore()
  const asked = serve('', {})
  for (const link of ['fennoro://demo/R/7', 'fennoro://demo/L/4', 'https://demo.example', '']) {
    actions.convertURLToObj(link)
    expect(await actions.executeAppropriateAction(reservation, 1)).toBeUndefined()
  }
  actions.convertURLToObj('fennoro://demo/EN/7')
  expect(await actions.executeAppropriateAction(reservation, 2)).toBeUndefined()
  expect(asked).toHaveLength(0)
})
