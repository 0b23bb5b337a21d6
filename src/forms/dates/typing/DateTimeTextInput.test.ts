import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { show } from '@/core/testing'
import DateTimeTextInput from './DateTimeTextInput.vue'

test('a typed time is reported once, and shown as its owner writes it', async () => {
  const value = ref('10:00')
  const onBlur = vi.fn((time: string | Date) => (value.value = `0${time}`))
  const onDefaultTrigger = vi.fn()
  const screen = await show(() =>
    h(DateTimeTextInput, {
      type: 'time',
      label: 'Start',
      value: value.value,
      onBlur,
      onDefaultTrigger,
    }),
  )
  const field = screen.getByLabelText('Start')

  await field.fill('930')
  await userEvent.keyboard('{Enter}')
  expect(onBlur).toHaveBeenCalledExactlyOnceWith('9:30')
  await expect.element(field).toHaveValue('09:30')
  expect(onDefaultTrigger).not.toHaveBeenCalled()

  await userEvent.keyboard('{Enter}')
  expect(onDefaultTrigger).toHaveBeenCalledOnce()
  await userEvent.tab()
  expect(onBlur).toHaveBeenCalledOnce()
})

test('what is typed right after a click replaces the time', async () => {
  const screen = await show(DateTimeTextInput, { type: 'time', label: 'Start', value: '10:00' })
  const field = screen.getByLabelText('Start')
  await field.click()
  await userEvent.keyboard('1430')
  await expect.element(field).toHaveValue('1430')
  // A second click sets the caret.
  await field.click({ position: { x: 200, y: 20 } })
  await userEvent.keyboard('5')
  await expect.element(field).toHaveValue('14305')
})

test('what is no time goes back to what was there', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const onBlur = vi.fn()
  const screen = await show(DateTimeTextInput, {
    type: 'time',
    label: 'Start',
    value: '10:00',
    onBlur,
  })
  const field = screen.getByLabelText('Start')

  for (const typed of ['25:00', 'noon', '']) {
    await field.fill(typed)
    await userEvent.tab()
    await expect.element(field).toHaveValue('10:00')
  }
  expect(onBlur).not.toHaveBeenCalled()

  // The same time written differently: the parent's value doesn't change.
  await field.fill('10')
  await userEvent.tab()
  await expect.element(field).toHaveValue('10:00')
})

test('a date is edited in the short pattern, without day and month changing places', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const onBlur = vi.fn()
  const screen = await show(DateTimeTextInput, {
    type: 'date',
    label: 'Day',
    value: '05/06/2025',
    date: new Date(2025, 5, 5),
    displayFormat: 'dddd, d MMMM yyyy',
    onBlur,
  })
  const field = screen.getByLabelText('Day')

  await field.click()
  await expect.element(field).toHaveValue('05/06/2025')
  await field.fill('7/6/25')
  await userEvent.tab()
  expect(onBlur).toHaveBeenCalledExactlyOnceWith(new Date(2025, 5, 7))
  await expect.element(field).toHaveValue('Saturday, June 7, 2025')

  await field.fill('31/2/2025')
  await userEvent.tab()
  await expect.element(field).toHaveValue('05/06/2025')
  expect(onBlur).toHaveBeenCalledOnce()
})
