/*
 * Drives the lookup select in a browser as a user would and checks what it reports through
 * `onChange`. The props stay as first given: a reported change isn't fed back, so each click
 * starts from the same value. Options and questions are sought on the whole page, wherever they
 * are drawn. Mocked searches settle whether an answer comes or fails.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { show } from '@/core/testing'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import LookupSelect from './LookupSelect.vue'

const options = ['Screen', 'Whiteboard', 'Lectern'].map((displayfield, index) => ({
  valuefield: index + 1,
  displayfield,
}))

function showSelect(props: Record<string, unknown>) {
  return show(() => [h(LookupSelect, { label: 'Equipment', options, ...props }), h(ModalRoot)])
}

test('a change carries along what the list doesn’t hold', async () => {
  const onChange = vi.fn()
  const screen = await showSelect({ multiple: true, value: [1, 99], onChange })
  await screen.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Lectern' }).click()
  // 99 matches no option, yet it stays in the change, after the record that was known and before
  // the one just chosen.
  const values = onChange.mock.lastCall?.[0].map((each: (typeof options)[0]) => each.valuefield)
  expect(values).toEqual([1, 99, 3])

  // `value` is still [1, 99], so giving up Screen leaves just 99, without the 3 from before.
  await screen.getByRole('button', { name: 'Screen' }).click()
  expect(onChange).toHaveBeenLastCalledWith([{ valuefield: 99 }])
})

test('a search waits until the typing pauses; a new record can be made of its text', async () => {
  const onChange = vi.fn()
  const search = vi.fn((_term: string, resolve: (found: object[]) => void) => resolve(options))
  const screen = await showSelect({
    multiple: true,
    value: [],
    displaytype: 'dropdownAdd',
    search,
    stringFns: { addNew: (term: string) => `Add ${term}` },
    onChange,
  })
  await screen.getByRole('combobox').click()
  // Too soon: there is nothing to choose yet.
  await userEvent.keyboard('scr{Enter}')
  await expect.element(page.getByRole('option', { name: 'Add scr' })).toBeVisible()
  await expect.element(page.getByRole('option', { name: 'Screen' })).toBeVisible()
  // The search answers with all three options, but the list shows just the one that contains the
  // typed text, beside the suggestion.
  expect(page.getByRole('option').elements()).toHaveLength(2)
  expect(search.mock.calls.map(([term]) => term)).toEqual(['scr'])
  await userEvent.keyboard('{Enter}')
  // Exactly one call also proves that the early Enter chose nothing. The -1 marks a record that
  // isn't saved yet.
  expect(onChange).toHaveBeenCalledExactlyOnceWith([{ displayfield: 'scr', valuefield: -1 }])
})

test('a failed search can be tried again', async () => {
  // Fails on the first call and answers on later ones, so the retry can succeed.
  const search = vi
    .fn()
    .mockImplementationOnce((_term, _resolve, reject) => reject(new Error('offline')))
    .mockImplementation((_term, resolve) => resolve(options))
  const screen = await showSelect({ value: 1, search })
  await screen.getByRole('button').click()
  await userEvent.keyboard('x')
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByRole('option', { name: 'Lectern' })).toBeVisible()
})

test('a card goes only after a yes', async () => {
  const onChange = vi.fn()
  const screen = await showSelect({
    multiple: true,
    displaytype: 'childlist',
    value: [1, 2],
    optionsManual: async () =>
      options.slice(0, 2).map((option) => ({
        ...option,
        controldisplaycard: { recordid: option.valuefield, recordtitle: option.displayfield },
      })),
    strings: { removeText: 'Remove', cancel: 'Keep', confirm: 'Yes', count: 'Chosen' },
    stringFns: { remove: (title: string) => `Remove ${title}?` },
    onChange,
  })
  await screen.getByRole('button', { name: 'Remove Screen' }).click()
  // The question mark tells this text from the button, which is named Remove Screen as well.
  await expect.element(page.getByText('Remove Screen?')).toBeVisible()
  await page.getByRole('button', { name: 'Keep' }).click()
  expect(onChange).not.toHaveBeenCalled()
  await screen.getByRole('button', { name: 'Remove Screen' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  // Here the change holds bare values, where the tests above get records.
  expect(onChange).toHaveBeenCalledExactlyOnceWith([2])
})
