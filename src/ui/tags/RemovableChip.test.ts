/*
 * Checks where the focus goes when the focused chip disappears: to the next chip, else to the one
 * before, else to what follows the list, or to the page's heading if the section goes too. The
 * chips come from a ref that the click handler shortens, so each removal happens through a
 * re-render by the parent.
 */
import { userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { show } from '@/core/testing'
import RemovableChip from './RemovableChip.vue'

test('removed by keyboard, a chip passes the focus to the next, the last to the one before', async () => {
  const chips = ref(['One', 'Two', 'Three', 'Four'])
  const remove = (chip: string) => (chips.value = chips.value.filter((other) => other !== chip))
  const shown = await show(
    defineComponent({
      render: () =>
        h('section', [
          h('ul', [
            chips.value.map((title) =>
              h('li', { key: title }, [
                h(RemovableChip, { title, removeLabel: 'Remove', onClick: () => remove(title) }),
              ]),
            ),
          ]),
          h('button', 'Remove all'),
        ]),
    }),
  )
  const button = (name: string) => shown.getByRole('button', { name })
  button('Remove, One').element().focus()
  // Each Enter removes the focused chip, so every round depends on the focus having arrived in the
  // round before.
  for (const next of ['Remove, Two', 'Remove, Three', 'Remove, Four']) {
    await userEvent.keyboard('{Enter}')
    await expect.element(button(next)).toHaveFocus()
  }
  // Removed from outside rather than by a key, the only chip left has no neighbour to take the
  // focus.
  remove('Four')
  await expect.element(button('Remove all')).toHaveFocus()
  chips.value = ['One', 'Two']
  await expect.element(button('Remove, Two')).toBeVisible()
  button('Remove, Two').element().focus()
  await userEvent.keyboard(' ')
  await expect.element(button('Remove, One')).toHaveFocus()
})

test('a chip that takes its whole section along passes the focus to the page’s heading', async () => {
  const chips = ref(['One', 'Two'])
  const shown = await show(
    defineComponent({
      render: () => [
        h('h1', 'Places'),
        chips.value.length > 1 &&
          h('section', [
            chips.value.map((title) =>
              h(RemovableChip, { title, removeLabel: 'Remove', onClick: () => chips.value.pop() }),
            ),
          ]),
      ],
    }),
  )
  shown.getByRole('button', { name: 'Remove, One' }).element().focus()
  // `pop` leaves one chip, and `length > 1` then drops the whole section.
  await userEvent.keyboard('{Enter}')
  await expect.element(shown.getByRole('heading')).toHaveFocus()
})
