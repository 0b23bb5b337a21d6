/*
 * Checks what becomes of a save whose first request fails. Both tests sign in, have the save
 * answered with a 503, and then step in during the retry pause: one writes a newer version, the
 * other changes the signed-in person. They use the same instance id and the module's shared map of
 * running saves, so each save has to end within its own test.
 */
import { expect, test, vi } from 'vitest'
import type { StoredChat } from '@/core/records/chat'
import { serve, serveDemo, show } from '@/core/testing'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { takeUnwritten, writeContext } from './writeContext'

const saying = (value: string): StoredChat => ({
  chatid: 'test',
  instanceid: '7',
  chat_answers: { said: { value } },
  chat_feedback: {},
  result: {},
  related_reservation: null,
})

async function signIn() {
  await serveDemo()
  await show({ render: () => null })
  await signInToDemo()
}

const listener = () => ({ onWritten: vi.fn(), onTrouble: vi.fn() })

test('a conversation that is opened again is never overwritten with what was said before', async () => {
  await signIn()
  const writes = serve('chat/updatecontext', 503, {})
  const closed = listener()
  const open = listener()
  writeContext(saying('first'), closed)
  await expect.poll(() => closed.onTrouble.mock.calls).toEqual([['late']])
  // The first save is still in its one-second pause. This call finds it under the same person and
  // instance, swaps in the new chat and listener, and wakes it, so "first" isn't sent again.
  writeContext(saying('second'), open)
  await expect.poll(() => open.onWritten.mock.calls.length).toBe(1)
  expect(writes.map(({ body }) => (body as StoredChat).chat_answers.said?.value)).toEqual([
    'first',
    'second',
  ])
  expect(closed.onWritten).not.toHaveBeenCalled()
  expect(takeUnwritten('7')).toBeUndefined()
})

test('what isn’t written waits for its person, and goes out in nobody else’s name', async () => {
  await signIn()
  const writes = serve('chat/updatecontext', 503, {})
  const { onTrouble, onWritten } = listener()
  writeContext(saying('mine'), { onTrouble, onWritten })
  await expect.poll(() => onTrouble.mock.calls.length).toBe(1)
  const authkit = useAuthkitStore()
  const me = authkit.authData
  authkit.authData = { ...me, userid: 99 }
  // The next try would come after a second.
  await new Promise((resolve) => setTimeout(resolve, 1500))
  // After the pause the loop compares the person again and ends without a second request, leaving
  // the draft in place.
  expect(writes).toHaveLength(1)
  authkit.authData = me
  expect(takeUnwritten('7')?.chat_answers.said?.value).toBe('mine')
})
