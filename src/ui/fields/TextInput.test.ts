/*
 * Checks how the field works with an owner that stores each reported value and passes it back, and
 * how it works with none. Most tests go through `showField`, which plays that owner.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { show } from '@/core/testing'
import TextInput from './TextInput.vue'

/** Renders a field whose parent passes every emitted value back. */
async function showField(start: unknown, props: Record<string, unknown> = {}) {
  const value = ref(start)
  const reported = vi.fn((given: unknown) => (value.value = given))
  const shown = await show({
    render: () => h(TextInput, { ...props, label: 'Field', value: value.value, onInput: reported }),
  })
  return { reported, shown, field: shown.getByLabelText('Field') }
}

test('a number is reported as one, may be typed in full, and is nothing when empty', async () => {
  const { reported, field } = await showField(null, { type: 'number', step: 'any' })
  // The value comes back after each key. At '1.0' the owner holds 1; if the field were rewritten
  // as '1', the next key would make it 15.
  await userEvent.type(field, '1.05')
  expect(reported).toHaveBeenLastCalledWith(1.05)
  await expect.element(field).toHaveValue(1.05)
  await field.clear()
  // An empty number field gives null, not 0 or an empty string.
  expect(reported).toHaveBeenLastCalledWith(null)
})

test('the clear button is there for text that can be cleared, and leaves the focus in the field', async () => {
  const { reported, shown, field } = await showField('Budget', {
    clearable: true,
    clearText: 'Clear',
  })
  await shown.getByRole('button', { name: 'Clear' }).click()
  expect(reported).toHaveBeenLastCalledWith('')
  await expect.element(field).toHaveFocus()
  // The owner now holds an empty string, so there is nothing left to clear.
  expect(shown.getByRole('button').elements()).toHaveLength(0)

  // A disabled field offers no clear button, although it has text.
  const disabled = await showField('Budget', { clearable: true, disabled: true })
  expect(disabled.shown.getByRole('button').elements()).toHaveLength(0)
})

test('leaving the field is told only once it was changed', async () => {
  const onBlur = vi.fn()
  const { field } = await showField('', { onBlur })
  await field.click()
  await userEvent.tab()
  // Focusing and leaving without typing stays silent.
  expect(onBlur).not.toHaveBeenCalled()
  await userEvent.type(field, 'a')
  await userEvent.tab()
  expect(onBlur).toHaveBeenCalledTimes(1)
})

test('a field without an owner keeps what is typed', async () => {
  // No value is given and no handler listens, so a render must not reset the text.
  const shown = await show(TextInput, { label: 'Field' })
  await userEvent.type(shown.getByLabelText('Field'), 'abc')
  await expect.element(shown.getByLabelText('Field')).toHaveValue('abc')
})
