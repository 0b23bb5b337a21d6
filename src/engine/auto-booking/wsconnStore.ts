import type { Socket } from 'socket.io-client'
import { defineStore } from 'pinia'
import { watch } from 'vue'
import { PLANNING_ADDRESS } from '@/core/buildSettings'
import { fetchCode } from '@/core/fetchCode'
import { host } from '@/core/host'
import type { AutobookFeedback } from '@/core/records/automaticBooking'
import { signedInPerson } from '@/session/onOtherPerson'

/** Milliseconds until a connection counts as failed, and a silent run as lost. */
const PATIENCE = { connection: 30_000, run: 60_000 }

const FEEDBACK = [
  '/bookingschedule/feedback/affinity',
  '/bookingschedule/feedback/environment',
] as const

/** The server doesn't take the person's token. */
export class RefusedError extends Error {}

/** The line over which the server tells of the desks that it plans. */
export const useWsconnStore = defineStore('wsconn', () => {
  let line: Promise<Socket> | undefined
  let hangUp = new AbortController()
  /** Ends listening for the former run. */
  let leaveRun = () => {}

  /** Resolves once the server has accepted the person. Callers share an attempt under way. */
  function ensureConnection(): Promise<Socket> {
    if (line) return line
    const opening = connect(hangUp.signal, () => {
      if (line === opening) line = undefined
    })
    line = opening
    return opening
  }

  /**
   * Asks for a plan and hands on what is told of it, up to the last message. A later call takes the
   * line over.
   */
  async function startAutobook(
    period: { from: Date; to: Date },
    tell: (message: AutobookFeedback) => void,
  ) {
    const { signal } = hangUp
    const socket = await ensureConnection()
    signal.throwIfAborted()
    leaveRun()
    await new Promise<void>((resolve, reject) => {
      let timer: ReturnType<typeof setTimeout>
      const stop = () => {
        clearTimeout(timer)
        socket.off('disconnect', lose)
        for (const event of FEEDBACK) socket.off(event, hear)
      }
      const lose = () => {
        stop()
        reject(new Error('The line to the planning is lost'))
      }
      const wait = () => {
        clearTimeout(timer)
        // Disconnect from a silent server, so that the next run opens a fresh socket.
        timer = setTimeout(() => void socket.disconnect(), PATIENCE.run)
      }
      const hear = (message: AutobookFeedback) => {
        wait()
        tell(message)
        if (message.type !== 1 || message.state !== 'end') return
        stop()
        resolve()
      }
      leaveRun = stop
      socket.on('disconnect', lose)
      for (const event of FEEDBACK) socket.on(event, hear)
      wait()
      socket.emit('/bookingschedule', period)
    })
  }

  /** The next person must not be taken for this one. */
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
      // What is told meanwhile would be missed, so a lost run is begun anew.
      reconnection: false,
    })
    await new Promise<void>((resolve, reject) => {
      const fail = (reason?: unknown) => {
        clearTimeout(timer)
        reject(reason instanceof Error ? reason : new Error('There is no line to the planning'))
        socket.disconnect()
        onEnd()
      }
      const timer = setTimeout(fail, PATIENCE.connection)
      signal.addEventListener('abort', () => fail())
      socket.on('connect', () => socket.emit('auth', token))
      socket.on('authenticated', (isAccepted: unknown) => {
        clearTimeout(timer)
        if (isAccepted) resolve()
        else fail(new RefusedError('The planning does not know this person'))
      })
      // A server that can't be reached is told by the first of them only.
      for (const event of ['connect_error', 'error', 'disconnect']) socket.on(event, fail)
    })
    return socket
  } catch (error) {
    onEnd()
    throw error
  }
}
