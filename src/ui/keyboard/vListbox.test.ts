/*
 * Drives a small listbox with real key presses. One table checks which entry becomes active, the
 * other which entries end up chosen, and separate tests cover an empty list, the search by typing
 * and leaving the list. All of them go through `showList`, which plays the component that owns the
 * selection and redraws after each choice.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, nextTick, reactive, withDirectives } from 'vue'
import { show } from '@/core/testing'
import type { ListboxOptions } from './listboxKeyboardNavigation'
import { vListbox } from './vListbox'

interface List {
  names: string[]
  chosen?: string[]
  disabled?: string
  isMulti?: boolean
  attributes?: object
  options?: ListboxOptions
}

/** Renders a list whose clicks update the last rendered selection, as with a component's props. */
async function showList({ chosen = [], options, attributes, ...rest }: List) {
  const list = reactive({ names: rest.names, chosen })
  // `drawn` is the selection at the time of the render, so two clicks without a render between
  // them start from the same one and the last wins. With Nest chosen, clicking Anchor and Harbour
  // at once would give Nest and Harbour, without Anchor. Keyboard code that chooses several
  // entries has to let the list render in between.
  function choose(name: string, drawn: string[]) {
    if (!rest.isMulti) list.chosen = [name]
    else if (drawn.includes(name)) list.chosen = drawn.filter((other) => other !== name)
    else list.chosen = [...drawn, name]
  }
  const shown = await show({
    render() {
      const drawn = list.chosen
      const entries = list.names.map((name) =>
        h(
          'li',
          {
            id: name,
            role: 'option',
            tabindex: -1,
            'aria-selected': drawn.includes(name),
            'aria-disabled': name === rest.disabled,
            onClick: () => choose(name, drawn),
          },
          name,
        ),
      )
      const role = { role: 'listbox', tabindex: 0, 'aria-multiselectable': !!rest.isMulti }
      return withDirectives(h('ul', { ...role, ...attributes }, entries), [[vListbox, options]])
    },
  })
  const container = shown.element().querySelector('ul') as HTMLElement
  container.focus()
  return { list, container }
}

const names = ['Anchor', 'Harbour', 'Nest', 'Nook']
/**
 * Without this option a list of one choice also chooses the entry it moves to, as the first case
 * of the second table shows.
 */
const calm = { preventAutoSelect: true }

// Here `chosen` is the selection that the list starts with, not an expected result, and `active`
// is the id of the entry the keys must end on. For the held key, nine steps that wrapped would go
// round the four names twice and end on Anchor, so Nook shows that a repeated key stops at the
// end. Typing 'NO' has to pass over Nest, which matches just the first letter.
test.for<{ name: string; keys: string; active?: string; chosen: string[] } & Partial<List>>([
  {
    name: 'the first step lands on the choice',
    keys: '{ArrowDown}',
    chosen: ['Harbour'],
    options: calm,
    active: 'Harbour',
  },
  {
    name: 'a step past the end wraps',
    keys: '{End}{ArrowDown}',
    chosen: [],
    options: calm,
    active: 'Anchor',
  },
  {
    name: 'a held key moves on to the end',
    keys: '{ArrowDown>9/}',
    chosen: [],
    options: calm,
    active: 'Nook',
  },
  {
    name: 'up without an active entry',
    keys: '{ArrowUp}',
    chosen: [],
    options: calm,
    active: 'Nook',
  },
  {
    name: 'a disabled entry is passed over',
    keys: '{Home}{ArrowDown}',
    chosen: [],
    options: calm,
    disabled: 'Harbour',
    active: 'Nest',
  },
  { name: 'typing finds the first match', keys: 'NO', chosen: [], options: calm, active: 'Nook' },
  {
    name: 'sideways does nothing in an upright list',
    keys: '{Home}{ArrowRight}',
    chosen: [],
    options: calm,
    active: 'Anchor',
  },
  {
    name: 'sideways',
    keys: '{Home}{ArrowRight}',
    chosen: [],
    options: calm,
    attributes: { 'aria-orientation': 'horizontal' },
    active: 'Harbour',
  },
  {
    name: 'sideways from right to left',
    keys: '{Home}{ArrowLeft}',
    chosen: [],
    options: calm,
    attributes: { 'aria-orientation': 'horizontal', dir: 'rtl' },
    active: 'Harbour',
  },
])('$name', async ({ keys, active, ...list }) => {
  const { container } = await showList({ names, ...list })
  await userEvent.keyboard(keys)
  expect(container.getAttribute('aria-activedescendant')).toBe(active)
  // The active entry has the real focus too, so the attribute and the focused element must agree.
  expect(document.activeElement?.id).toBe(active)
})

// `chosen` is again the starting selection, and `result` is compared in order. An entry is added
// at the end when it is clicked, so for 'all' Nest stays first and the other three follow in list
// order. In the cases with Shift the plain arrows choose nothing: two of them reach Harbour, and
// the range then runs from there to either end, Harbour included.
test.for<{ name: string; keys: string; chosen?: string[]; isMulti?: boolean; result: string[] }>([
  {
    name: 'a list of one choice chooses what it moves to',
    keys: '{ArrowDown}{ArrowDown}',
    result: ['Harbour'],
  },
  { name: 'a list of many does not', keys: '{ArrowDown}{ArrowDown}', isMulti: true, result: [] },
  {
    name: 'Shift extends the choice',
    keys: '{ArrowDown}{Shift>}{ArrowDown}{/Shift}',
    isMulti: true,
    result: ['Anchor', 'Harbour'],
  },
  {
    name: 'all',
    keys: '{Control>}a{/Control}',
    isMulti: true,
    chosen: ['Nest'],
    result: ['Nest', 'Anchor', 'Harbour', 'Nook'],
  },
  { name: 'none', keys: '{Control>}a{/Control}', isMulti: true, chosen: names, result: [] },
  {
    name: 'to the end',
    keys: '{ArrowDown}{ArrowDown}{Shift>}{Control>}{End}{/Control}{/Shift}',
    isMulti: true,
    result: ['Harbour', 'Nest', 'Nook'],
  },
  {
    name: 'to the start',
    keys: '{ArrowDown}{ArrowDown}{Shift>}{Control>}{Home}{/Control}{/Shift}',
    isMulti: true,
    result: ['Anchor', 'Harbour'],
  },
])('choosing: $name', async ({ keys, result, ...given }) => {
  const { list } = await showList({ names, ...given })
  await userEvent.keyboard(keys)
  // Choosing several entries takes several renders, so the final selection is waited for.
  await vi.waitFor(() => expect(list.chosen).toEqual(result))
})

test('a list that cannot work says so, and works once its entries are there', async () => {
  const told = vi.spyOn(console, 'warn').mockImplementation(() => {})
  // With no entries at mount the list gives its warning, once.
  const { list, container } = await showList({ names: [], options: calm })
  expect(told).toHaveBeenCalledExactlyOnceWith('Element is not a valid listbox')
  told.mockRestore()
  list.names = names
  // The options object stays the same, so it is the directive's update after a render that has to
  // find the new entries.
  await nextTick()
  await userEvent.keyboard('{ArrowDown}')
  expect(container.getAttribute('aria-activedescendant')).toBe('Anchor')
})

test('a search starts afresh after a pause, and leaving the list is told', async () => {
  const focusoutHandler = vi.fn()
  const { container } = await showList({ names, options: { ...calm, focusoutHandler } })
  await userEvent.keyboard('n')
  // Without the pause the search would be 'nh', which occurs in none of the names. After it, 'h'
  // alone finds Harbour.
  await new Promise((resolve) => setTimeout(resolve, 550))
  await userEvent.keyboard('h')
  expect(container.getAttribute('aria-activedescendant')).toBe('Harbour')
  expect(focusoutHandler).not.toHaveBeenCalled()
  // The entries have a tabindex of -1, so Tab leaves the list instead of going to the next entry.
  await userEvent.tab()
  expect(focusoutHandler).toHaveBeenCalledTimes(1)
  expect(container.hasAttribute('aria-activedescendant')).toBe(false)
})
