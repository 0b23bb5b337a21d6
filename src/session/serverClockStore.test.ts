/*
 * Checks that the store turns the server's wall clock into the right instant and advances it
 * between answers. The device's clock is faked, and each test sets the zone after signing in.
 */
import { expect, test, vi } from 'vitest'
import { startOfDay } from '@/core/dates/calendar'
import { toZoneWallClock } from '@/core/dates/dates'
import { host, provideHost } from '@/core/host'
import { serveDemo } from '@/core/testing'
import { useServerClockStore } from './serverClockStore'
import { signInToDemo } from './sign-in/signInToDemo'

const MINUTE = 60_000

/** Sets the device's clock to the given time and signs in. */
async function signInAt(time: string) {
  // Other timers, such as setTimeout, stay real, so that code waiting on them during the sign-in
  // still gets on.
  vi.useFakeTimers({ now: new Date(time), toFake: ['Date', 'setInterval', 'clearInterval'] })
  await serveDemo()
  await signInToDemo()
}

function provideZone(zone: string) {
  const { fields } = host().settings()
  // Map every time zone code to this zone.
  provideHost({ settings: () => ({ fields, tz_map: new Proxy({}, { get: () => zone }) }) })
}

test('goes by the server in any zone, and goes on between its answers', async () => {
  await signInAt('2026-06-09T20:00:00Z')
  provideZone('Asia/Tokyo')
  const clock = useServerClockStore()
  const truth = new Date('2026-06-09T20:05:00Z')
  // The device says 20:00 and the server 20:05, so the store has to run five minutes ahead.
  clock.setTimerNow(toZoneWallClock(truth, 'Asia/Tokyo'))
  expect(clock.utcnow).toEqual(truth)
  expect(clock.today_r_24h).toEqual(startOfDay(truth))

  const { today_r_24h, utcminute } = clock
  vi.advanceTimersByTime(MINUTE / 2)
  expect(clock.utcnow.getTime() - truth.getTime()).toBe(MINUTE / 2)
  expect(clock.utcminute).toBe(utcminute)
  vi.advanceTimersByTime(MINUTE / 2)
  expect(clock.utcminute).not.toBe(utcminute)
  // `toBe` compares identity: an equal but new Date would fire the watchers.
  expect(clock.today_r_24h).toBe(today_r_24h)
})

// Both instants read 02:30 in Berlin, first at UTC+2, then at UTC+1; the device's clock decides
// between them.
test.each(['2026-10-25T00:30:00Z', '2026-10-25T01:30:00Z'])(
  'knows which half past two it is when summer time ends: %s',
  async (time) => {
    await signInAt(time)
    provideZone('Europe/Berlin')
    const clock = useServerClockStore()
    clock.setTimerNow(toZoneWallClock(new Date(time), 'Europe/Berlin'))
    expect(clock.utcnow).toEqual(new Date(time))
  },
)
