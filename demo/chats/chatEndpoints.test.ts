/*
 * Talks to a whole demo server as a signed-in employee, the way the client does. `askForDesk`
 * opens a conversation and stores a day in it, and the tests then look at what the server offers
 * for that conversation.
 */
import { expect, test } from 'vitest'
import { DAY } from '../dates'
import { createDemoServer } from '../server'
import { signIn } from '../testClient'

/** Starts the desk chat and answers its first question with a day. */
async function askForDesk(daysAhead: number) {
  // A new server for each call, so that bookings and languages of one test don't reach the next.
  const me = await signIn(createDemoServer(), 'employee')
  const instanceid = (await me.get('webapi/chat/definition/find-a-desk')).body.text('instanceid')
  // Has the shape in which the client stores an answer: the server reads `value`, and a text means
  // a single day.
  const dateRange = { value: new Date(Date.now() + daysAhead * DAY).toISOString() }
  await me.post('webapi/chat/updatecontext', { instanceid, chat_answers: { dateRange } })
  const offered = async (kind: string) =>
    (await me.post('webapi/reporting/do/chatoffers', { instanceid, kind })).body.items()
  return { me, offered }
}

test('the desk chat suggests only buildings with free desks', async () => {
  const { me, offered } = await askForDesk(2)
  const ids = (await offered('buildings')).map((offer) => offer.number('id'))
  const { body } = await me.get('webapi/reporting/getdata/buildings')
  // Lists all buildings by name, so that one without an offer appears as false instead of being
  // absent.
  const isOffered = Object.fromEntries(
    body.records('view').map((row) => [row.text('name'), ids.includes(row.number('locationid'))]),
  )
  expect(isOffered).toMatchObject({ 'Harbour House': true, 'Quay car park': false })
})

test('a past day has no suggestions, rather than those of today', async () => {
  // On a past day the next full hour is already after closing time, so the server skips it and has
  // no other day to try.
  const { offered } = await askForDesk(-2)
  expect(await offered('suggestions')).toEqual([])
})

test('chats and work periods come in the person’s language', async () => {
  const { me } = await askForDesk(2)
  await me.post('webapi/languages/setuserlanguage', { language: 'de' })
  // Asks for the definition again, because texts are translated when the chart is sent.
  const chat = await me.get('webapi/chat/definition/find-a-desk')
  expect(chat.body.text('statechart')).toContain('An welchem Tag?')
  const [desks] = (await me.get('webapi/reporting/getdata/forms')).body.records('view')
  const periods = desks?.records('workperiods').map((period) => period.text('name'))
  expect(periods).toEqual(['Vormittag', 'Nachmittag'])
})
