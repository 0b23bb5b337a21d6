/*
 * Checks through the demo server's endpoints that the colleagues tag marks some desks, but no
 * other places and not too many.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { HOUR, toWire } from '../dates'
import { createDemoServer } from '../server'
import { signIn } from '../testClient'
import { TAGS } from './search'

test('on a working day, only a few desks are near one’s colleagues', async () => {
  const now = Date.parse('2026-06-10T09:00:00Z')
  // Only Date is faked, so real timers keep working. The day is a Wednesday.
  vi.useFakeTimers({ now, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const client = await signIn(createDemoServer(), 'employee')
  const all = await client.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const names = new Map(all.body.records('view').map((row) => [row.number('id'), row.text('n')]))
  const { body } = await client.post('Services/LocationsWS.svc/RequeryTags', {
    locations: [...names.keys()],
    startDate: toWire(now),
    endDate: toWire(now + HOUR),
    timezone: 'UTC',
  })
  const near = body
    .items()
    .filter((place) => place.list('tags').includes(TAGS.colleagues))
    .map((place) => names.get(place.number('locationid')))

  // Matches names such as 2.101 or L.07, but not Office 2.01.
  const isDesk = (name = '') => /^\w\.\d+$/.test(name)
  expect(near.filter((name) => !isDesk(name))).toEqual([])
  // An empty result would pass the other two checks.
  expect(near.length).toBeGreaterThan(0)
  expect(near.length).toBeLessThan([...names.values()].filter(isDesk).length / 3)
})
