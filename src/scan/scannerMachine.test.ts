/*
 * Drives `scannerMachine` with a fake camera, so that a test decides how each opening ends and
 * when the picture breaks off. `start` replaces both actors: `openCamera` takes the next of its
 * answers, and `holdCamera` hands out its callback and counts releases. Openings settle
 * asynchronously, so states are polled.
 */
import { expect, test, vi } from 'vitest'
import { createActor, fromCallback, fromPromise } from 'xstate'
import { scannerMachine, type CameraEvent } from './scannerMachine'

const stream = {} as MediaStream

/** Each attempt to open the camera uses the next answer: the stream, or an error to throw. */
function start(...answers: unknown[]) {
  const letGo = vi.fn()
  let tell = (_event: CameraEvent) => {}
  const actor = createActor(
    scannerMachine.provide({
      actors: {
        openCamera: fromPromise(async () => {
          const answer = answers.shift()
          if (answer !== stream) throw answer
          return stream
        }),
        holdCamera: fromCallback<CameraEvent, MediaStream | undefined>(({ sendBack }) => {
          tell = sendBack
          return letGo
        }),
      },
    }),
  ).start()
  const reaches = (state: unknown) =>
    expect.poll(() => actor.getSnapshot().value, { interval: 1 }).toEqual(state)
  // The wrapper looks `tell` up at the time of the call. Returning the variable itself would hand
  // out the empty function from before `holdCamera` started.
  return { actor, letGo, reaches, tell: (event: CameraEvent) => tell(event) }
}

test('a refused camera is asked for again only when the person wants it', async () => {
  // The first error is a refusal by its name, the plain `Error` isn't, so the second attempt ends
  // in `failed`.
  const { actor, reaches } = start(new DOMException('', 'NotAllowedError'), new Error(), stream)
  await reaches('refused')
  // Only `paused` reacts to `SHOWN`, so coming back to the page must not ask again.
  actor.send({ type: 'SHOWN' })
  await reaches('refused')
  actor.send({ type: 'RETRY' })
  await reaches('failed')
  actor.send({ type: 'RETRY' })
  await reaches({ open: 'running' })
})

test('the camera is let go while nobody looks, when it breaks off and at the end', async () => {
  const { actor, letGo, reaches, tell } = start(stream, stream, stream)
  await reaches({ open: 'running' })
  tell({ type: 'HIDDEN' })
  await reaches('paused')
  expect(letGo).toHaveBeenCalledTimes(1)
  actor.send({ type: 'SHOWN' })
  await reaches({ open: 'running' })
  tell({ type: 'ENDED' })
  await reaches('failed')
  expect(letGo).toHaveBeenCalledTimes(2)
  actor.send({ type: 'RETRY' })
  await reaches({ open: 'running' })
  actor.stop()
  expect(letGo).toHaveBeenCalledTimes(3)
})
