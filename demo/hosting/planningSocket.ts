import type { Server as HttpServer } from 'node:http'
import { Server } from 'socket.io'
import type { DemoServer } from '../server.ts'

/** Attaches the web socket that starts desk planning and reports its progress. */
export function attachPlanning(server: HttpServer, load: () => Promise<DemoServer>) {
  const io = new Server(server, {
    path: '/rules',
    transports: ['websocket'],
    serveClient: false,
    // The development server has other web sockets on the same port.
    destroyUpgrade: false,
  })
  io.on('connection', (socket) => {
    let token = ''
    socket.on('auth', async (sent: unknown) => {
      const { deskRuns } = await load()
      token = deskRuns.knows(String(sent)) ? String(sent) : ''
      socket.emit('authenticated', !!token)
    })
    socket.on('/bookingschedule', async (sent: { from?: unknown; to?: unknown } | undefined) => {
      const { deskRuns } = await load()
      const period = { from: Date.parse(String(sent?.from)), to: Date.parse(String(sent?.to)) }
      if (!Number.isFinite(period.from + period.to)) return
      deskRuns.start(token, period, ({ event, message }) =>
        socket.emit(`/bookingschedule/feedback/${event}`, message),
      )
    })
  })
  return io
}
