import { addMinutes } from 'date-fns'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { MIN_DATE, RECURRENCE_TYPES, RULE_TYPES } from '@/core/codes'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { convertASPNETtoDate, toServerIsoString } from '@/core/dates/dates'
import type { SaveRequest } from '@/core/endpoints/reservationChanges'
import { loadReservationOccurrences } from '@/core/endpoints/reservations'
import { provideHost } from '@/core/host'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { serve, serveDemo, show } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useModalStore } from '@/ui/modalStore'
import { endOf } from './occurrenceTimes'
import ReservationActionOverlay from './ReservationActionOverlay.vue'
import { useReservationSummaryStore } from './reservationSummaryStore'

const code = `
  reservation.set('subject', reservation.get('subject') + ' ' + reservation.duration());
  reservation.set('cleanupTime', 20);
  reservation.duration(reservation.duration() + 5);
  exec(false);
`

test.each(['extend', 'move'] as const)(
  'rules judge the changed record of “%s” once, and what they change is saved',
  async (name) => {
    await serveDemo()
    await show(ReservationActionOverlay)
    useModalStore().modalElement = document.body
    await signInToDemo()
    provideHost({ settings: useSettingsStore })
    await useSettingsStore().initSettings()
    serve('GetEnabledRules', [{ id: 1, name: 'Longer', ruletype: RULE_TYPES.SAVE, code }])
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
    const minutes = (Number(desk.enddate) - Number(desk.startdate)) / 60_000 + 15
    const saves = serve('Save6', { id: desk.id })

    const choice = { minutes: 15, change: { end: addMinutes(endOf(desk), 15) } }
    expect(await useReservationSummaryStore().act(name, desk, choice)).toBe('done')
    const [saved] = saves.map(({ body }) => body as SaveRequest)
    expect(saved).toMatchObject({ subject: `${desk.subject} ${minutes}`, cleanupTime: 20 })
    const [start, end] = [saved?.startDate, saved?.endDate].map((date) =>
      convertASPNETtoDate(date ?? ''),
    )
    expect((Number(end) - Number(start)) / 60_000).toBe(minutes + 5)
  },
)

const { NONE, WEEKLY } = RECURRENCE_TYPES
const someDate = '2027-01-05T10:00:00.000Z'

test.each([
  ['a series', WEEKLY, MIN_DATE, 'Delete this reservation? Series'],
  ['one of its dates', WEEKLY, someDate, 'Delete this reservation? One date of a series'],
  ['a single reservation', NONE, someDate, 'Delete this reservation?'],
])('the question before a deletion says that it is about %s', async (_, type, date, text) => {
  await serveDemo()
  await show(ReservationActionOverlay)
  useModalStore().modalElement = document.body
  await signInToDemo()
  const [startdate, enddate] = [new Date(someDate), new Date(someDate)]
  const reservation = toTrackedReservation({
    id: '7',
    startdate,
    enddate,
    occurrencedate: new Date(date),
    reservationrecurrence: { recurrencetype: type },
  })
  const outcome = useReservationSummaryStore().delete(reservation)
  const question = page.getByRole('dialog', { name: text, exact: true })
  await question.getByRole('button', { name: 'Cancel' }).click()
  expect(await outcome).toBe('cancelled')
})
