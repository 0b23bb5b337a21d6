/*
 * Removes articles from a list while one of them has the focus and checks where the focus goes: to
 * the article now at the same index, else to the last one, else to the page's heading. The second
 * half checks that a user who had already left the list is left alone.
 */
import { expect, test } from 'vitest'
import { h, ref, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vFocusSuccessor } from './vFocusSuccessor'

test('the focus goes to what takes the place of a removed article, and nowhere for who has left', async () => {
  const names = ref(['One', 'Two', 'Three', 'Four'])
  const shown = await show({
    render: () => [
      h('h1', 'Page'),
      withDirectives(
        h(
          'section',
          names.value.map((name) => h('article', { key: name }, h('button', name))),
        ),
        [[vFocusSuccessor]],
      ),
    ],
  })
  const focused = () => document.activeElement?.textContent
  const focus = (name: string) => shown.getByRole('button', { name }).element().focus()

  focus('Two')
  names.value = ['One', 'Three', 'Four']
  await expect.poll(focused).toBe('Three')
  // 'Three' was at index 1. Nothing is there any more, so the last article, 'One', gets the focus.
  names.value = ['One']
  await expect.poll(focused).toBe('One')
  names.value = []
  await expect.poll(focused).toBe('Page')

  names.value = ['Five', 'Six']
  await expect.element(shown.getByText('Five')).toBeVisible()
  focus('Five')
  ;(document.activeElement as HTMLElement).blur()
  // The directive forgets the article in a microtask after `focusout`. Without this pause the
  // article could be removed first and would still count as focused.
  await Promise.resolve()
  names.value = ['Six']
  await expect.element(shown.getByText('Five')).not.toBeInTheDocument()
  expect(document.activeElement).toBe(document.body)
})
