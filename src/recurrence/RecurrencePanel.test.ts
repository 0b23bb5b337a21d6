/*
 * Tests the recurrence panel in a real browser page, through the roles and names that people and
 * screen readers meet. The endpoints for the dates of a series and for conflicts are given fixed
 * answers before `open` shows the panel with a reservation on 1 June 2027 from 9 to 10. The tests
 * then click through the panel and check the requests it sent, or what `onConfirm` received: the
 * pattern first, the exceptions second. Requests follow a change with some delay, so they are
 * polled for.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import { RECURRENCE_RANGES, RECURRENCE_TYPES } from '@/core/codes'
import { convertDateToASPNET } from '@/core/dates/dates'
import { provideHost } from '@/core/host'
import { ReservationRecurrence } from '@/core/records/reservations/recurrence'
import {
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import { expectAccessible, serve, serveDemo, show } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { formWithoutPlaces } from '@/reservation-form/formForPlaces'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import RecurrencePanel from './RecurrencePanel.vue'

// A click on a panel that is still sliding in could land outside the page.
document.documentElement.style.setProperty('--duration-move', '0ms')

/**
 * Months count from 0, so 5 is June.
 */
const at = (day: number, hour: number) => new Date(2027, 5, day, hour)
const start = at(1, 9)
const save = () => page.getByRole('button', { name: 'Done' })
/**
 * The name matches as a part of the label, so this finds both "1 Date" and "3 Dates".
 */
const dates = (count: number) => page.getByRole('button', { name: `${count} Date` })

/** Every week from the 1st of June, on a Tuesday. */
const weekly = () =>
  new ReservationRecurrence({
    recurrencetype: RECURRENCE_TYPES.WEEKLY,
    repeaton: 1 << start.getDay(),
    endafter: 3,
  })

/**
 * Answers with one-hour dates on the given days of June, whatever pattern is asked for. The
 * returned list grows with each request.
 */
function serveInstances(...days: number[]) {
  return serve(
    'GetReccurrenceInstances',
    days.map((day) => ({
      occurrenceDate: convertDateToASPNET(at(day, 9)),
      startDate: convertDateToASPNET(at(day, 9)),
      endDate: convertDateToASPNET(at(day, 10)),
    })),
  )
}

async function open(more: Partial<ReservationOccurrence> = {}) {
  await serveDemo()
  const onConfirm = vi.fn()
  const reservation = toTrackedReservation({
    startdate: start,
    enddate: at(1, 10),
    locations: [1],
    ...more,
  })
  const props = {
    reservation,
    onConfirm,
    onClose: vi.fn(),
    conflicts: [],
    bookingForm: formWithoutPlaces('', []),
    minutes: { preparation: 0, cleanup: 0 },
  }
  // The panel is rendered only once the person is signed in and the settings are loaded; mounted
  // earlier, it would start without them.
  const isReady = ref(false)
  const Page = defineComponent({
    render: () => [isReady.value && h(RecurrencePanel, props), h(ModalRoot)],
  })
  const shown = await show(Page)
  await signInToDemo()
  provideHost({ settings: useSettingsStore })
  await useSettingsStore().initSettings()
  isReady.value = true
  await expect.element(page.getByRole('tablist')).toBeVisible()
  return { shown, onConfirm, reservation }
}

test('a date is left out, taken back and left out again; the form gets it with Save', async () => {
  // One conflict, on the 15th, gives the "1 Already booked" button used further down.
  const checks = serve('CheckConflicts', [
    { locationID: 1, occurrenceDate: convertDateToASPNET(at(15, 9)) },
  ])
  serveInstances(1, 8, 15)
  const { shown, onConfirm, reservation } = await open({ reservationrecurrence: weekly() })
  await dates(3).click()
  await expectAccessible(shown)
  // The second checkbox is 8 June.
  const second = page.getByRole('checkbox').nth(1)
  // Each click waits for its result, since the next one toggles whatever state the checkbox is in.
  for (const isOn of [false, true, false]) {
    await second.click()
    if (isOn) await expect.element(second).toBeChecked()
    else await expect.element(second).not.toBeChecked()
  }
  // The array must match in length too: skipping, restoring and skipping again may leave just one
  // exception.
  await expect.poll(() => checks.at(-1)?.body).toMatchObject({ exceptions: [{ skip: true }] })
  await page.getByRole('button', { name: '1 Already booked' }).click()
  await expect.element(page.getByRole('checkbox')).toBeVisible()
  await page.getByRole('button', { name: 'Close', exact: true }).click()
  await save().click()
  expect(onConfirm.mock.lastCall?.[1]).toMatchObject([{ occurrenceDate: at(8, 9), skip: true }])
  // The panel works on its own copy; the reservation passed in stays as it was until the form
  // takes over the confirmed values.
  expect(reservation.exceptions).toEqual([])
})

test('another pattern leaves no exceptions, until somebody wants those that still fit', async () => {
  serve('CheckConflicts', [])
  const asked = serveInstances(1, 8, 15)
  // An exception that moves the date of 8 June from 9:00 to 13:00.
  const [occurrenceDate, startDate, endDate] = [at(8, 9), at(8, 13), at(8, 14)]
  const { onConfirm } = await open({
    reservationrecurrence: weekly(),
    exceptions: [{ occurrenceDate, startDate, endDate }],
  })
  // Waits for the first list of dates, so that the count of requests below starts from one.
  await expect.element(dates(3)).toBeEnabled()

  // Clicking the selected tab changes nothing.
  await page.getByRole('tab', { name: 'Weekly' }).click()
  await page.getByRole('textbox', { name: 'After … dates' }).fill('4')
  // The second request belongs to the new number of dates. Had the click on the selected tab asked
  // again, its body would not have `endafter` 4.
  await expect.poll(() => asked.length).toBe(2)
  expect(asked[1]?.body).toMatchObject({ endafter: 4 })
  await save().click()
  expect(onConfirm.mock.lastCall).toMatchObject([{ endafter: 4 }, []])

  // 8 June is still among the dates of the new pattern, so its exception can be taken back.
  await page.getByRole('button', { name: 'Keep them' }).click()
  await save().click()
  expect(onConfirm.mock.lastCall?.[1]).toMatchObject([{ startDate: at(8, 13) }])
})

test('without an answer nothing is said about the dates, and they can be asked for again', async () => {
  serve('CheckConflicts', [])
  serve('GetReccurrenceInstances', 500)
  await open({ reservationrecurrence: weekly() })
  const alert = page.getByRole('dialog', { name: 'couldn’t be loaded' })
  await alert.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByText('have not been checked')).toBeVisible()
  // Replaces the failing answer before the retry; the conflicts were answered all along.
  serveInstances(1, 8, 15)
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(dates(3)).toBeEnabled()
})

test('each way to repeat begins with the reservation’s own day and remembers what was chosen', async () => {
  serve('CheckConflicts', [])
  // A single date for every pattern, so that `chosen` can wait for the same button each time.
  serveInstances(1)
  const { onConfirm } = await open()
  const chosen = async () => {
    // Until the dates are listed, the next change may still disable "Done".
    await expect.element(dates(1)).toBeEnabled()
    await save().click()
    return onConfirm.mock.lastCall?.[0] as ReservationRecurrence
  }
  await page.getByRole('tab', { name: 'Yearly' }).click()
  // February has no 30th. The day has to drop to the month's last one, and both values must
  // survive the detour through the weekly tab.
  await page.getByRole('textbox', { name: 'Day' }).fill('30')
  await page.getByRole('combobox', { name: 'Month', exact: true }).first().selectOptions('February')
  await page.getByRole('tab', { name: 'Weekly' }).click()
  // `repeaton` has one bit per weekday, from Sunday as bit 0: Tuesday is 1 << 2, which is 4.
  expect(await chosen()).toMatchObject({ repeaton: 1 << start.getDay(), frequency: 1 })
  await page.getByRole('tab', { name: 'Yearly' }).click()
  // Day 0 of March is the last day of February, 28 or 29 depending on the current year.
  const lastDay = new Date(new Date().getFullYear(), 2, 0).getDate()
  expect(await chosen()).toMatchObject({ month: 2, day: lastDay })
})

test('a series that goes on for ever brings neither weekdays nor a number of dates to begin with', async () => {
  serve('CheckConflicts', [])
  const asked = serveInstances(1, 8)
  await open({
    reservationrecurrence: new ReservationRecurrence({
      recurrencetype: RECURRENCE_TYPES.MONTHLY,
      range: RECURRENCE_RANGES.NO_END,
      endafter: 0,
      repeaton: 0,
    }),
  })
  // The series comes with `endafter` 0, which would mean no dates at all, so choosing this range
  // has to put in a usable number.
  await page.getByRole('radio', { name: 'After' }).click()
  await expect
    .poll(() => asked.at(-1)?.body)
    .toMatchObject({ range: RECURRENCE_RANGES.END_AFTER, endafter: 2 })
  // `repeaton` is 0 as well; the weekly pattern falls back to the weekday of the reservation, a
  // Tuesday.
  await page.getByRole('tab', { name: 'Weekly' }).click()
  await expect
    .poll(() => asked.at(-1)?.body)
    .toMatchObject({ recurrencetype: RECURRENCE_TYPES.WEEKLY, repeatontuesday: true })
})

test('a changed date looks for places at its new time', async () => {
  serve('CheckConflicts', [])
  serveInstances(1, 8)
  const { onConfirm } = await open({ reservationrecurrence: weekly() })
  await dates(2).click()
  await page.getByRole('button', { name: 'Change this booking' }).nth(1).click()
  await page.getByRole('button', { name: 'Select a time' }).first().click()
  // Only the start is picked. The end moves along to keep the length of one hour, hence 12:00
  // below.
  await page.getByRole('option', { name: '11:00' }).click()
  // A failing search is enough here, as only the time in its request matters.
  const searches = serve('QueryLocationInfo', 500)
  await page.getByRole('button', { name: 'Add or change locations' }).click()
  // The body is searched as text, so it doesn't matter which field holds the time. The last two
  // characters of the converted date are left out of the comparison.
  await expect
    .poll(() => JSON.stringify(searches.at(-1)?.body))
    .toContain(convertDateToASPNET(at(8, 11)).slice(0, -2))
  // Limited to this dialog, because the panels beneath it have a "Close" button too.
  await page
    .getByRole('dialog', { name: 'Manage locations' })
    .getByRole('button', { name: 'Close', exact: true })
    .click()
  // This "Done" confirms the single date; the one at the end confirms the whole series.
  await page.getByRole('button', { name: 'Done' }).click()
  await expect.element(page.getByText('11:00 – 12:00')).toBeVisible()
  await page.getByRole('button', { name: 'Close', exact: true }).click()
  await save().click()
  expect(onConfirm.mock.lastCall?.[1]).toMatchObject([{ startDate: at(8, 11), endDate: at(8, 12) }])
})
