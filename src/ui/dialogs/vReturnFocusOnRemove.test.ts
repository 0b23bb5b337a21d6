/*
 * Mounts a list whose rows each hold a button that removes its own row, then checks where the
 * focus lands. The directive looks up its target while the row is still in the page and focuses it
 * once the row is gone.
 */
import { expect, test } from 'vitest'
import { defineComponent, h, ref, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vReturnFocusOnRemove } from './vReturnFocusOnRemove'

test('removing a row moves the focus to the one before it, and from the first to the list', async () => {
  const rows = ref(['One', 'Two', 'Three'])
  const options = {
    parentSelector: 'li',
    targetSelector: 'button:last-child',
    fallbackParentSelector: 'section',
  }
  const shown = await show(
    defineComponent({
      render: () =>
        h('section', [
          h('button', 'Add'),
          rows.value.map((row) =>
            h('li', { key: row }, [
              withDirectives(
                h('span', [
                  h(
                    'button',
                    { onClick: () => rows.value.splice(rows.value.indexOf(row), 1) },
                    row,
                  ),
                ]),
                [[vReturnFocusOnRemove, options]],
              ),
            ]),
          ),
        ]),
    }),
  )
  // Three's previous sibling is One, as Two is already gone. One's previous sibling is the Add
  // button, which contains no button, so the section's first button is taken.
  for (const [removed, focused] of [
    ['Two', 'One'],
    ['Three', 'One'],
    ['One', 'Add'],
  ]) {
    await shown.getByRole('button', { name: removed }).click()
    await expect.element(shown.getByRole('button', { name: focused })).toHaveFocus()
  }
})
