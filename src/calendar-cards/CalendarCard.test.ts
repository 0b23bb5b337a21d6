import { expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { ATTENDEE_RESPONSE_TYPE, RESERVATION_TYPE_FLAGS, RULE_TYPES } from '@/core/codes'
import type { Rule } from '@/core/records/administratorScript'
import {
  toTrackedReservation,
  type ReservationRecord,
} from '@/core/records/reservations/reservation'
import { expectAccessible, serve, show } from '@/core/testing'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import CalendarCard from './CalendarCard.vue'

const people = [
  { id: 7, name: 'Ada <Ace>' },
  { id: 8, name: 'Ben' },
]

const compass = { id: 1, name: 'Compass' }

function makeReservation(fields: Partial<ReservationRecord> = {}) {
  const startdate = new Date('2026-05-06T09:00:00Z')
  const enddate = new Date('2026-05-06T10:00:00Z')
  return toTrackedReservation({
    startdate,
    enddate,
    utcstartdate: startdate,
    utcenddate: new Date('2126-05-06T10:00:00Z'),
    timezone: 'UTC',
    subject: 'R&D <img src=x onerror=alert(1)>',
    approved: true,
    locations: [1],
    attendees: [
      { userid: 7, attendeetype: 1 },
      { userid: 8, newestresponsetype: ATTENDEE_RESPONSE_TYPE.DECLINED },
    ],
    ...fields,
  })
}

function displayRule(code: string): Rule {
  return { id: 1, name: 'Looks', ruletype: RULE_TYPES.DISPLAY, code }
}

async function draw(rules: unknown, props: object = {}, places: unknown = [compass]) {
  serve('getdata/usersandcontacts', { view: people })
  serve('GetLocations', places)
  serve('GetEnabledRules', rules)
  const given = reactive({ reservation: makeReservation(), isDayView: true, ...props })
  const shown = await show({ render: () => [h(ModalRoot), h(CalendarCard, given)] })
  const card = () => shown.element().querySelector<HTMLElement>('.calendar-card')
  await vi.waitFor(() => expect(card()).not.toBeNull())
  const lines = () =>
    Array.from(
      card()?.querySelectorAll('.calendar-card-text > *') ?? [],
      (line) => line.textContent,
    )
  return { shown, given, card, lines }
}

test('shows subject, times, people and places, whatever characters they hold', async () => {
  const { shown, given, lines } = await draw([])
  expect(lines()).toEqual([
    'R&D <img src=x onerror=alert(1)>',
    expect.stringMatching(/ - .+ UTC$/),
    'Ada <Ace>, Ben',
    '@Compass',
  ])
  expect(shown.element().querySelector('s')?.textContent).toBe('Ben')
  await expectAccessible(shown)
  given.isDayView = false
  await vi.waitFor(() => expect(lines()[1]).toBe('Ada <Ace>, Ben'))
  expect(lines()).toHaveLength(3)
})

test('a permanent reservation read in another zone lasts all day', async () => {
  const reservation = makeReservation({
    reservationtype: RESERVATION_TYPE_FLAGS.PERMANENT,
    startdate: new Date(2026, 4, 6),
    enddate: new Date(2026, 4, 6, 23, 59, 59),
    // That day in Kathmandu.
    utcstartdate: new Date('2026-05-05T18:15:00Z'),
    utcenddate: new Date('2026-05-06T18:14:59Z'),
  })
  const { lines } = await draw([], { reservation })
  expect(lines()[1]).toBe('All day')
})

test('rules change the card but not the reservation, and their markup is harmless', async () => {
  const code = `
    reservation.set('subject', 'Changed')
    reservation.addLocation(9)
    reservationCard.bgcolor = '#123456'
    reservationCard.color = 'red'
    reservationCard.line1 = 'R&D <b>'
    reservationCard.line3 = '<b onclick="x()">Bold</b><img src=x onerror="x()"><script>x()</' + 'script>'
    exec()`
  const { given, card, lines } = await draw([displayRule(code)])
  await vi.waitFor(() => expect(lines()).toContain('Bold'))
  expect(lines()[0]).toBe('R&D <b>')
  expect(card()?.querySelector('.calendar-card-text')?.innerHTML).toContain('<b>Bold</b>')
  expect(card()?.style).toMatchObject({ backgroundColor: 'rgb(18, 52, 86)', color: '' })
  expect(given.reservation).toMatchObject({
    locations: [1],
    subject: expect.stringContaining('R&D'),
  })

  given.reservation.subject = 'Plain'
  Object.assign(given, { forceColor: '#64697A', forceBgcolor: '#F5F5F5' })
  await vi.waitFor(() => expect(card()?.style.backgroundColor).toBe('rgb(245, 245, 245)'))
})

test('draws with what there is when names, rules or a script fail', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const failed: unknown[] = []
  const onRuleFailure = () => failed.push('failed')
  const { lines } = await draw([displayRule('nonsense()')], { onRuleFailure }, 500)
  await vi.waitFor(() => expect(failed).toEqual(['failed']))
  expect(lines()).toHaveLength(3)

  const unread = await draw(503)
  expect(unread.lines()).toHaveLength(4)
})

test('whoever writes a rule is shown what it says', async () => {
  const { shown } = await draw([], {
    showErrors: true,
    rules: [{ ...displayRule('exec(true)'), message: 'Look here', optional: true }],
  })
  await expect.element(shown.getByRole('dialog')).toHaveTextContent('Look here')
  await shown.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(shown.getByRole('dialog')).not.toBeInTheDocument()
})
