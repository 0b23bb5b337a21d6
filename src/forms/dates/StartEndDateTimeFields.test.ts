/*
 * Checks the start and end fields of a meeting time, on wide screens and on phones. `showFields`
 * mounts them with a meeting of one hour, and the tests then type, pick or cancel and look at
 * which of the shared callbacks was called. A report names the field, its new value and the time
 * zone. What is given to `showFields` takes the place of the defaults.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { useIntlStore } from '@/session/intlStore'
import { useGuiStore } from '@/ui/guiStore'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { LONDON, NEW_YORK } from '../samplePickerServices'
import { showPicker } from '../showPicker'
import StartEndDateTimeFields from './StartEndDateTimeFields.vue'

/**
 * These mocks serve the whole file, so they are reset before each test; otherwise the checks for
 * exactly one call would count those of earlier tests.
 */
const on = { onBlur: vi.fn(), onConfirm: vi.fn(), onTimeConfirm: vi.fn(), onCancel: vi.fn() }

beforeEach(() => vi.resetAllMocks())

function showFields(props = {}, isMobile = false) {
  return showPicker({
    setup() {
      // Set during setup, so that the fields are rendered for the right kind of screen from the
      // start.
      useGuiStore().isMobile = isMobile
      // The same times are given twice: `startDate` has the hour on the clock in its local fields,
      // and `utcstartdate` has the instant. In May, 09:00 in New York is 13:00 UTC.
      const given = {
        startDate: new Date(2025, 4, 6, 9),
        endDate: new Date(2025, 4, 6, 10),
        utcstartdate: new Date('2025-05-06T13:00Z'),
        utcenddate: new Date('2025-05-06T14:00Z'),
        timezone: NEW_YORK,
        activeTimezones: [NEW_YORK, LONDON],
      }
      // The texts only mark whether the fields render each slot, which the last test looks for.
      const slots = {
        'suggested-times': () => 'Everyone is free',
        'free-busy': () => 'One is busy',
      }
      // `ModalRoot` stands beside the fields to show their panels, which the tests find through
      // `page`.
      return () => [h(StartEndDateTimeFields, { ...given, ...on, ...props }, slots), h(ModalRoot)]
    },
  })
}

test('on wider screens a time is typed or picked, and each says which field it is', async () => {
  const screen = await showFields()
  await screen.getByRole('textbox', { name: 'Start time' }).fill('11')
  await userEvent.keyboard('{Enter}')
  // A typed time arrives in `onBlur` as text, with "11" completed to "11:00". A time picked from
  // the list arrives in `onConfirm` as a `Date` on the field's day.
  expect(on.onBlur).toHaveBeenCalledExactlyOnceWith('START_TIME', '11:00', NEW_YORK)

  await screen.getByRole('button', { name: 'End time' }).click()
  await page.getByRole('option', { name: '10:15' }).click()
  const picked = new Date(2025, 4, 6, 10, 15)
  expect(on.onConfirm).toHaveBeenCalledExactlyOnceWith('END_TIME', picked, NEW_YORK)
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
})

test('on phones a time waits for Confirm', async () => {
  // With `isHeader`, the changes are reported through `onTimeConfirm`, also the change of zone in
  // a later test.
  const screen = await showFields({ isHeader: true }, true)
  await screen.getByRole('button', { name: 'Start time' }).click()
  const panel = page.getByRole('dialog', { name: 'Select start time' })
  await panel.getByRole('option', { name: '09:30' }).click()
  expect(on.onTimeConfirm).not.toHaveBeenCalled()
  await panel.getByRole('button', { name: 'Confirm' }).click()
  const picked = new Date(2025, 4, 6, 9, 30)
  expect(on.onTimeConfirm).toHaveBeenCalledExactlyOnceWith('START_TIME', picked, NEW_YORK)
  await expect.element(panel).not.toBeInTheDocument()
})

test('a 12-hour time stays on one line on a small phone', async () => {
  const screen = await showFields({ style: 'width: 328px' }, true)
  const time = screen.getByRole('button', { name: 'End time' })
  // Measured while the time is still in the 24-hour format, as the height of a single line. The
  // pattern changes only afterwards, so a wrapped "10:00 AM" would make the button taller.
  const { height } = time.element().getBoundingClientRect()
  useIntlStore().addTranslations({ 'culture.calendars.standard.patterns.t': 'h:mm tt' })
  await expect.element(time).toHaveTextContent('10:00 AM')
  expect(time.element().getBoundingClientRect().height).toBe(height)
  // Equal widths mean that the text isn't cut off or overflowing either.
  expect(time.element().scrollWidth).toBe(time.element().clientWidth)
})

test('a day comes from its panel, which Cancel closes without a word', async () => {
  const screen = await showFields()
  const panel = page.getByRole('dialog')
  await screen.getByRole('button', { name: 'Start date' }).click()
  await panel.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(panel).not.toBeInTheDocument()
  expect(on.onBlur).not.toHaveBeenCalled()

  await screen.getByRole('button', { name: 'End date' }).click()
  await expect.element(panel.getByRole('heading', { name: 'Select end date' })).toBeVisible()
  await panel.getByRole('gridcell', { name: '07' }).click()
  await panel.getByRole('button', { name: 'Confirm' }).click()
  // A picked day is reported as its midnight: the 10:00 of the end time isn't part of it.
  expect(on.onBlur).toHaveBeenCalledExactlyOnceWith('END_DATE', new Date(2025, 4, 7), NEW_YORK)
  await expect.element(panel).not.toBeInTheDocument()
})

test('another zone is reported alone', async () => {
  const screen = await showFields({ isHeader: true })
  await screen.getByRole('button', { name: /^Time zone, / }).click()
  await page.getByRole('option', { name: /London/ }).click()
  // Neither a field nor a value is named, so a caller has to expect undefined for both.
  expect(on.onTimeConfirm).toHaveBeenCalledExactlyOnceWith(undefined, undefined, LONDON)
})

// Each row has the props, then whether the suggested times show, then whether the free and busy
// people do. An end on another day or enabled work periods hide the suggestions. The people need a
// count above zero: an availability with nothing but zeros doesn't show them.
test.each([
  [{}, true, false],
  [{ endDate: new Date(2025, 4, 7, 10) }, false, false],
  [{ isWorkPeriodsEnabled: true }, false, false],
  [{ exchangeAvailability: { counts: { 1: 0, 2: 1 } } }, true, true],
  [{ exchangeAvailability: { counts: { 1: 0, 2: 0 } } }, true, false],
])('%j: free times %s, free and busy people %s', async (props, suggestions, freeBusy) => {
  const screen = await showFields(props)
  expect(screen.getByText('Everyone is free').elements()).toHaveLength(Number(suggestions))
  expect(screen.getByText('One is busy').elements()).toHaveLength(Number(freeBusy))
})
