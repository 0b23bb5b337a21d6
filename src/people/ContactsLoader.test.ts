/*
 * Checks that the loader shows its loading slot first, then the contacts or the error slot.
 */
import { expect, test } from 'vitest'
import { h } from 'vue'
import { serve, show } from '@/core/testing'
import ContactsLoader from './ContactsLoader.vue'

test.for([
  {
    name: 'known ones in their order',
    answer: [
      { id: 2, name: 'Bo' },
      { id: 1, name: 'Ann' },
    ],
    text: 'Ann Bo',
  },
  { name: 'a failure', answer: 500, text: 'Failed' },
])('contacts: $name', async ({ answer, text }) => {
  serve('', answer)
  // Id 9 is absent from the answer and is skipped. The answer lists 2 before 1, yet the text
  // follows `contactIds`: "Ann Bo".
  const shown = await show(
    ContactsLoader,
    { contactIds: [1, 9, 2] },
    {
      default: ({ value }: { value: { name: string }[] }) =>
        value.map(({ name }) => name).join(' '),
      loading: () => h('i', 'Loading'),
      error: () => 'Failed',
    },
  )
  expect(shown.element().textContent).toBe('Loading')
  await expect.poll(() => shown.element().textContent).toBe(text)
})
