import { expect, test } from 'vitest'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { toServerIsoString, zonedWallClockToUtc } from '@/core/dates/dates'
import { loadReservationOccurrences } from '@/core/endpoints/reservations'
import { provideHost } from '@/core/host'
import { serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { ianaZone } from '@/profile/ianaZone'
import { loadOccurrence } from '@/reservation-actions/loadOccurrence'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { reservationSaver } from './reservationSaver'
import { UnknownOutcomeError } from '@/core/server/transport'

test('a change whose answer was lost counts once it stands as it was sent', async () => {
  const demo = await serveDemo()
  await show({ render: () => null })
  await signInToDemo()
  provideHost({ settings: useSettingsStore })
  await useSettingsStore().initSettings()
  const listed = await loadReservationOccurrences({
    date: toServerIsoString(addDays(startOfDay(new Date()), 1)),
    range: 7,
    locationids: [],
    maxperday: 0,
    limitoverlaps: false,
    showonlymyreservations: true,
  })
  const desk = listed.find(({ subject }) => subject.startsWith('Desk'))
  if (!desk) throw new Error('The demo has no desk that week')
  const reservation = await loadOccurrence(desk)
  reservation.subject = 'By the window'
  reservation.enddate = new Date(reservation.enddate.getTime() - 30 * 60_000)
  reservation.utcenddate = zonedWallClockToUtc(reservation.enddate, ianaZone(reservation.timezone))

  let arrives = false
  serve('Save6', async ({ url, headers, body }: AskedRequest) => {
    const save = new Request(url, { method: 'POST', headers, body: JSON.stringify(body) })
    if (arrives) await demo.fetch(save)
    throw new TypeError('Failed to fetch')
  })
  const saver = reservationSaver()
  await expect(saver.save(reservation)).rejects.toBeInstanceOf(UnknownOutcomeError)
  arrives = true
  await expect(saver.save(reservation)).resolves.toMatchObject({ id: reservation.id })
})
