/*
 * Checks that field ids are unique, and that the server marks the administrators' field in what an
 * employee receives.
 */
import { expect, test } from 'vitest'
import { Fields } from '../endpoint'
import { ADMINISTRATORS } from '../people/people'
import { createDemoServer } from '../server'
import { signIn } from '../testClient'
import { placeFields } from './placeFields'

// A set drops duplicates, so the sizes differ as soon as two fields share an id.
test('each field has an id of its own, by which its values are found', () => {
  expect(new Set(placeFields.map(({ id }) => id)).size).toBe(placeFields.length)
})

test('a place tells which of its fields are for administrators only', async () => {
  const employee = await signIn(createDemoServer(), 'employee')
  const { body } = await employee.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const room = body.records('view').find((row) => row.text('n') === 'Lighthouse')
  const { answer } = await employee.post('Services/LocationsWS.svc/GetLocations', {
    locationids: [room?.number('id')],
  })
  // The default makes an empty answer fail at the comparison below, not while reading the records.
  const [fields = []] = new Fields({ answer }).records('answer').map((at) => at.records('fields'))
  const closed = fields.filter((field) => field.numbers('groups').includes(ADMINISTRATORS))
  expect(closed.map((field) => field.text('fieldname'))).toEqual(['caretaker'])
})
