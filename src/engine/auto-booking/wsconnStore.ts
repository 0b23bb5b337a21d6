import type { Socket } from 'socket.io-client'
import { defineStore } from 'pinia'
import { watch } from 'vue'
import { PLANNING_ADDRESS } from '@/core/buildSettings'
import { fetchCode } from '@/core/fetchCode'
import { host } from '@/core/host'
import type { AutobookFeedback } from '@/core/records/automaticBooking'
import { signedInPerson } from '@/session/onOtherPerson'

/** How long connecting may take, in milliseconds. */
const PATIENCE = 30_000

const FEEDBACK = [
  '/bookingschedule/feedback/affinity',
  '/bookingschedule/feedback/environment',
] as const

/** The server rejected the user's token. */
export class RefusedError extends Error {}

/** The web socket over which the server reports the desks that it plans. */
export const useWsconnStore = defineStore('wsconn', () => {
  let line: Promise<Socket> | undefined
  let hangUp = new AbortController()
  /** Removes the previous run's listeners. */
  let leaveRun = () => {}

  /** Resolves once authenticated. Concurrent callers share one attempt. */
  function ensureConnection(): Promise<Socket> {
    if (line) return line
    const opening = connect(hangUp.signal, () => {
      if (line === opening) line = undefined
    })
    line = opening
    return opening
  }

  /** Starts a run and passes on its messages until the last one. A later call supersedes it. */
  async function startAutobook(
    period: { from: Date; to: Date },
    tell: (message: AutobookFeedback) => void,
  ) {
    const { signal } = hangUp
    const socket = await ensureConnection()
    signal.throwIfAborted()
    leaveRun()
    await new Promise<void>((resolve, reject) => {
      const stop = () => {
        socket.off('disconnect', lose)
        for (const event of FEEDBACK) socket.off(event, hear)
      }
      const lose = () => {
        stop()
        reject(new Error('The line to the planning is lost'))
      }
      const hear = (message: AutobookFeedback) => {
        tell(message)
        if (message.type !== 1 || message.state !== 'end') return
        stop()
        resolve()
      }
      leaveRun = stop
      // Planning may take long. The socket's own pings notice a server that is gone.
      socket.on('disconnect', lose)
      for (const event of FEEDBACK) socket.on(event, hear)
      socket.emit('/bookingschedule', period)
    })
  }

  /** Disconnects, so that the next user doesn't inherit this user's authenticated socket. */
  function close() {
    hangUp.abort()
    hangUp = new AbortController()
    line = undefined
  }
  watch(signedInPerson, close, { flush: 'sync' })

  return { ensureConnection, startAutobook, close }
})

async function connect(signal: AbortSignal, onEnd: () => void): Promise<Socket> {
  try {
    const { token } = host().authkit()
    if (!token) throw new RefusedError('Nobody is signed in')
    const { io } = await fetchCode(() => import('socket.io-client'))
    signal.throwIfAborted()
    const socket = io(PLANNING_ADDRESS, {
      path: '/rules',
      transports: ['websocket'],
      forceNew: true,
      // Messages sent while reconnecting would be missed, so a lost run is restarted instead.
      reconnection: false,
    })
    await new Promise<void>((resolve, reject) => {
      const fail = (reason?: unknown) => {
        clearTimeout(timer)
        reject(reason instanceof Error ? reason : new Error('There is no line to the planning'))
        socket.disconnect()
        onEnd()
      }
      const timer = setTimeout(fail, PATIENCE)
      signal.addEventListener('abort', () => fail())
      socket.on('connect', () => socket.emit('auth', token))
      socket.on('authenticated', (isAccepted: unknown) => {
        clearTimeout(timer)
        if (isAccepted) resolve()
        else fail(new RefusedError('The planning does not know this person'))
      })
      // An unreachable server only emits `connect_error`.
      for (const event of ['connect_error', 'error', 'disconnect']) socket.on(event, fail)
    })
    return socket
  } catch (error) {
    onEnd()
    throw error
  }
}
