import { expect, test } from 'vitest'
import type { StoredChat } from '../records/chat'
import { HOSTDOMAIN } from '../server/hostDomain'
import { serve } from '../testing'
import {
  getChatContext,
  getChatDefinition,
  getChatReservationSuggestions,
  setChatContext,
} from './chats'

const SERVER = 'https://booking.example/acme'

test.each([
  [SERVER, 'webapi/match?top=3', `${SERVER}/webapi/match?top=3`],
  [SERVER, '/webapi/match', `${SERVER}/webapi/match`],
  [SERVER, 'https://other.example/match', `${SERVER}/https://other.example/match`],
  [SERVER, '../%2e%2E/match', `${SERVER}/match`],
  [null, '/other.example/match', `${location.origin}/other.example/match`],
  [null, '\\\t/other.example/match', `${location.origin}/other.example/match`],
])('suggestions are read below the server’s address: %s and %j', async (server, path, address) => {
  HOSTDOMAIN.value = server
  const asked = serve('match', {})
  await getChatReservationSuggestions('7', path)
  expect(asked.map(({ url }) => url)).toEqual([address])
})

test('the ids of a link never lead out of their path', async () => {
  HOSTDOMAIN.value = SERVER
  const asked = serve('', {})
  await expect(getChatDefinition('..', 'zzz')).rejects.toEqual({ status: 404 })
  await expect(getChatDefinition('desk', '.')).rejects.toEqual({ status: 404 })
  await expect(getChatContext('..')).rejects.toEqual({ status: 404 })
  await getChatDefinition('../a', '%2E%2E')
  expect(asked.map(({ url }) => url)).toEqual([
    `${SERVER}/webapi/chat/definition/..%2Fa/%252E%252E`,
  ])
})

test('a conversation is written whatever the server says to it, unless a web page answers', async () => {
  const chat: StoredChat = {
    chatid: 'desk',
    instanceid: '7',
    chat_answers: {},
    chat_feedback: {},
    result: {},
    related_reservation: null,
  }
  serve(
    'updatecontext',
    new Response('OK'),
    new Response('\n<!doctype html><title>Sign in</title>'),
  )
  await expect(setChatContext(chat)).resolves.toBeUndefined()
  await expect(setChatContext(chat)).rejects.toThrow("can't be read")
})
