import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { BERLIN, INDIA, LONDON, NEW_YORK } from '../samplePickerServices'
import { showPicker } from '../showPicker'
import TimezoneField from './TimezoneField.vue'

const dates = {
  startDate: new Date('2025-07-01T20:00:00Z'),
  endDate: new Date('2025-07-01T21:00:00Z'),
}

test('compares the clocks, each under the name of its own zone', async () => {
  const props = { ...dates, timezone: INDIA, activeTimezones: [INDIA, LONDON] }
  const screen = await showPicker(TimezoneField, props)

  // The server has no short name for this zone, and the device's would be wrong.
  const button = screen.getByRole('button', { name: 'Time zone GMT+5:30' })
  await button.click()
  await expect.element(screen.getByText('01:30 – 02:30')).toBeVisible()
  await expect.element(screen.getByText('Jul 2')).toBeVisible()
  await expect.element(screen.getByText('21:00 – 22:00')).toBeVisible()
  await expect.element(screen.getByText('Your time zone')).toBeVisible()
})

test('zones in play come first, and a search knows every name', async () => {
  const onChange = vi.fn()
  const props = { ...dates, timezone: NEW_YORK, activeTimezones: [BERLIN], onChange }
  const screen = await showPicker(TimezoneField, props)
  const texts = () =>
    page
      .getByRole('option')
      .elements()
      .map(({ textContent }) => /[A-Z][a-z]+/.exec(textContent ?? '')?.[0])

  await screen.getByRole('button', { name: /^Time zone, / }).click()
  expect(texts()).toEqual(['New', 'Berlin', undefined, 'London', 'Mumbai', 'Tokyo'])
  await userEvent.keyboard('asia/to')
  await expect.poll(texts).toEqual(['Tokyo'])
  await userEvent.keyboard('{Enter}')
  expect(onChange).toHaveBeenCalledExactlyOnceWith('Tokyo Standard Time')
  await expect.element(page.getByRole('option')).not.toBeInTheDocument()
})

test('a single zone needs no field, unless it is asked for', async () => {
  const props = { ...dates, timezone: LONDON, activeTimezones: [LONDON] }
  const hidden = await showPicker(TimezoneField, props)
  expect(hidden.element().textContent).toBe('')
  const shown = await showPicker(TimezoneField, { ...props, forceShow: true })
  await expect.element(shown.getByText('Time zone')).toBeVisible()
})
