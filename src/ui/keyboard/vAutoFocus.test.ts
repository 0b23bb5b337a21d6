/*
 * Follows one input through a series of option changes and checks after each whether it took the
 * focus. The steps build on each other, since the directive remembers the last trigger it focused
 * for, so their order matters.
 */
import { expect, test } from 'vitest'
import { h, nextTick, reactive, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vAutoFocus } from './vAutoFocus'

test('the focus is given when allowed and for each new trigger, and never taken back by a drawing', async () => {
  const state = reactive({ isAllowed: false, trigger: 'first', text: '' })
  const shown = await show({
    render: () => [
      h('button', 'Other'),
      withDirectives(h('input', { placeholder: state.text }), [
        [vAutoFocus, { isAllowed: state.isAllowed, trigger: state.trigger }],
      ]),
    ],
  })
  const field = shown.getByRole('textbox').element()
  const other = shown.getByRole('button').element() as HTMLElement

  // Moves the focus away first, so that true can come just from this change. The directive acts in
  // its `updated` hook, which has run after `nextTick`.
  async function changes(change: () => void) {
    other.focus()
    change()
    await nextTick()
    return document.activeElement === field
  }

  expect(document.activeElement).not.toBe(field)
  expect(await changes(() => (state.isAllowed = true))).toBe(true)
  expect(await changes(() => (state.text = 'drawn again'))).toBe(false)
  expect(await changes(() => (state.trigger = 'second'))).toBe(true)
  expect(await changes(() => (state.isAllowed = false))).toBe(false)
  // The trigger is still 'second', for which the focus was already given, so allowing it again
  // does nothing.
  expect(await changes(() => (state.isAllowed = true))).toBe(false)
})
