/*
 * Mounts the location tree select in a browser and checks which ids it hands out and which rows it
 * shows after clicks, typing and keys. The rows are decoded into a tree and passed in as a tracked
 * promise. The chosen ids live in a ref that takes in each change, so a test can act several times
 * on one running selection. Rows are found by role and label, as assistive technology meets them.
 */
import { expect, test, vi } from 'vitest'
import { userEvent, type Locator } from 'vitest/browser'
import { h, ref } from 'vue'
import { decodeLocationRows } from '@/core/places/fastLocation'
import type { CompactLocationRow } from '@/core/records/places/location'
import { expectAccessible, show } from '@/core/testing'
import { trackPromise } from '@/ui/loading/trackPromise'
import LocationTreeSelect from './LocationTreeSelect.vue'

const rows: CompactLocationRow[] = [
  { id: 1, n: 'Harbour House', t: 2, o: 1 },
  { id: 2, n: 'Floor 1', t: 2, o: 2, pid: [1] },
  { id: 21, n: 'Anchor Room', t: 1, o: 3, pid: [1, 2], rt: [7] },
  { id: 22, n: 'Desk 1.101', t: 1, o: 4, pid: [1, 2], rt: [8] },
  { id: 3, n: 'Floor 2', t: 2, o: 5, pid: [1] },
  { id: 31, n: 'Desk 2.101', t: 1, o: 6, pid: [1, 3], rt: [8], f: [{ id: 5, t: 'yes' }] },
]

async function showTree(selected: (number | string)[], props = {}, places = rows) {
  const value = ref(selected)
  const answer = Promise.resolve(decodeLocationRows([], places))
  const shown = await show({
    render: () =>
      h(LocationTreeSelect, {
        hierarchy: trackPromise(answer),
        value: value.value,
        // Feeds the change back in; without this a second click would start from the first
        // selection.
        onChange: (ids) => (value.value = ids),
        strings: {
          searchFormLocationsHint: 'Search',
          searchLocationHint: 'Search locations',
          filterFormLocationsHint: 'Filter',
          filterLocationHint: 'Locations',
          clear: 'Clear',
          noResult: 'Nothing found',
        },
        stringFns: {
          langFnXResultsForString: ({ resultCount, string }) => `${resultCount} for ${string}`,
          langFnNoResultsForString: ({ string }) => `None for ${string}`,
          selectLocation: (text) => `Select ${text}`,
          unselectLocation: (text) => `Unselect ${text}`,
        },
        ...props,
      }),
  })
  // The rows appear once the promise settles, so wait for a top group: the first name is from
  // `rows`, the second from the test with its own places.
  await expect
    .element(shown.getByText('Harbour House').or(shown.getByText('Car park')))
    .toBeVisible()
  return { shown, value }
}

/**
 * Exact, since a name otherwise matches as a substring: Bay 150 would also find Bay 1500.
 */
const item = (shown: Locator, name: string) => shown.getByRole('treeitem', { name, exact: true })
const names = (shown: Locator) =>
  shown
    .getByRole('treeitem')
    .elements()
    .map((element) => element.getAttribute('aria-label'))

test('a partly chosen group is given up, and chosen whole by the next click', async () => {
  const { shown, value } = await showTree([21])
  const house = item(shown, 'Harbour House')
  await expect.element(house).toHaveAttribute('aria-checked', 'mixed')

  // The title says Select while just 21 is chosen and again when nothing is, so both clicks can
  // use it.
  await shown.getByTitle('Select Harbour House').click()
  expect(value.value).toEqual([])
  await shown.getByTitle('Select Harbour House').click()
  expect(value.value).toEqual([1, 2, 21, 22, 3, 31])
  await expect.element(house).toHaveAttribute('aria-checked', 'true')
})

test('a stored group keeps what the filter hides when one of its places is given up', async () => {
  const { shown, value } = await showTree([1])
  await userEvent.fill(shown.getByRole('textbox'), 'ANCHOR')
  await item(shown, 'Anchor Room').click()
  // Group 1 stands for all six rows. Without 21, neither Floor 1 nor the house is complete, so
  // both drop out while Floor 2 stays with its desk. The default sort compares as text, hence 22
  // before 3.
  expect(value.value.toSorted()).toEqual([22, 3, 31])
})

test('a filter finds places by the floor above them and opens the first branch', async () => {
  const { shown } = await showTree([])
  const search = shown.getByRole('textbox')
  await userEvent.fill(search, 'Floor 1')
  // Both places match through their path, such as Desk 1.101 Floor 1 Harbour House.
  expect(names(shown)).toEqual(['Harbour House', 'Floor 1', 'Anchor Room', 'Desk 1.101'])
  await item(shown, 'Harbour House').click()
  expect(names(shown)).toEqual(['Harbour House'])

  await userEvent.fill(search, 'canteen')
  await expect.element(shown.getByText('Nothing found')).toBeVisible()
  await expect.element(shown.getByRole('tree')).toHaveAttribute('tabindex', '-1')
  await expect.element(shown.getByRole('status')).toHaveTextContent('None for canteen')
})

test('only visible places of the wanted kinds are offered', async () => {
  const { shown } = await showTree([], { selectedResourceTypes: [8], hiddenfieldid: 5 })
  await item(shown, 'Harbour House').click()
  await item(shown, 'Floor 1').click()
  // Anchor Room has resource type 7, not 8. Desk 2.101 has type 8 but also a value in field 5, so
  // it goes and takes the emptied Floor 2 along.
  expect(names(shown)).toEqual(['Harbour House', 'Floor 1', 'Desk 1.101'])
})

test('the tree is walked, opened, searched and chosen from by keyboard', async () => {
  const { shown, value } = await showTree([])
  await userEvent.click(shown.getByRole('textbox'))
  await userEvent.tab()
  await expect.element(shown.getByRole('tree')).toHaveFocus()

  // Down enters at the house, the first Right opens it, the second moves on to Floor 1 and the
  // third opens that without moving.
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{ArrowRight}{ArrowRight}')
  await expect.element(item(shown, 'Floor 1')).toHaveFocus()
  await userEvent.keyboard('de')
  await expect.element(item(shown, 'Desk 1.101')).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  expect(value.value).toEqual([22])

  // Left closes Floor 1 and keeps the focus there, so the space acts on the floor. It is partly
  // chosen through 22 and is thus given up.
  await userEvent.keyboard('{Home}{ArrowDown}{ArrowLeft} ')
  expect(names(shown)).toEqual(['Harbour House', 'Floor 1', 'Floor 2'])
  expect(value.value).toEqual([])
  await userEvent.keyboard('{Control>}a{/Control}')
  expect(value.value).toHaveLength(rows.length)
})

test('who hears a touch screen read chooses a whole building, or opens it', async () => {
  const ask = window.matchMedia.bind(window)
  // `all` matches on any device, so the touch layout shows on a desktop too. Other queries go to
  // the real function, bound to the window that it needs as `this`.
  vi.stubGlobal('matchMedia', (query: string) => ask(query === '(pointer: coarse)' ? 'all' : query))
  const { shown, value } = await showTree([])
  await shown.getByRole('button', { name: 'Harbour House' }).click()
  await shown.getByRole('checkbox', { name: 'Floor 2' }).click()
  expect(value.value).toEqual([3, 31])
  await expect
    .element(shown.getByRole('checkbox', { name: 'Harbour House' }))
    .toBePartiallyChecked()
  await expectAccessible(shown)
})

test('thousands of places below one group are drawn as they are reached', async () => {
  const bays = Array.from({ length: 5000 }, (_, index): CompactLocationRow => ({
    id: 100 + index,
    n: `Bay ${index}`,
    t: 1,
    o: index,
    pid: [1],
  }))
  const { shown } = await showTree([], {}, [{ id: 1, n: 'Car park', t: 2, o: 0 }, ...bays])
  await item(shown, 'Car park').click()
  expect(names(shown).length).toBeLessThan(200)
  // End goes to the last row in the DOM so far, not to Bay 4999.
  await userEvent.keyboard('{End}')
  await expect.element(item(shown, 'Bay 150')).toBeInTheDocument()
})
