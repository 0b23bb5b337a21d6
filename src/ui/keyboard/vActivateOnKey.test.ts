/*
 * Checks that both directives turn one key press into exactly one click, whether the element is a
 * real button, which the browser clicks by itself, or a div with the button role. Two more tests
 * cover a press that moves the focus halfway, and a handler that listens on the window.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, withDirectives, type Directive } from 'vue'
import { show } from '@/core/testing'
import { vActivateOnKey } from './vActivateOnKey'
import { vActivateOnKeyDown } from './vActivateOnKeyDown'

const elements = {
  'a native button': 'button',
  'an element that plays one': 'div',
}
const directives = { released: vActivateOnKey, pressed: vActivateOnKeyDown }

/**
 * Two elements, two directives, two keys and two settings of `isForbidden` give 16 cases.
 */
const cases = Object.entries(elements).flatMap(([name, tag]) =>
  Object.entries(directives).flatMap(([moment, directive]) =>
    ['{Enter}', ' '].flatMap((key) =>
      [false, true].map((isForbidden) => ({ name, tag, moment, directive, key, isForbidden })),
    ),
  ),
)

function target(tag: string, directive: Directive, onClick: () => void, value?: object) {
  return withDirectives(h(tag, { role: 'button', tabindex: 0, onClick }, 'Book'), [
    [directive, value],
  ])
}

test.for(cases)(
  '"$key" on $name is one click when $moment (default prevented: $isForbidden)',
  async ({ tag, directive, key, isForbidden }) => {
    // A count is needed, not just a call: on a native button the browser's own click and the
    // directive's could add up to two.
    const click = vi.fn()
    // A listbox prevents the default action of Space, which would scroll the page.
    const onKeydown = (event: Event) => isForbidden && event.preventDefault()
    // The listener sits on the parent, so it prevents the default only once the event has bubbled
    // past the button.
    const shown = await show({
      render: () => h('div', { onKeydown }, [target(tag, directive, click)]),
    })
    ;(shown.getByRole('button').element() as HTMLElement).focus()
    await userEvent.keyboard(key)
    expect(click).toHaveBeenCalledTimes(1)
  },
)

// Enter clicks the native button on keydown, and that click moves the focus to the div. The
// release of the same key then lands on the div, where `vActivateOnKey` listens for keyup, and it
// must not count as a press there.
test('the key press that brought the focus here does not act here', async () => {
  const click = vi.fn()
  const open = () => document.querySelector<HTMLElement>('div[role=button]')?.focus()
  const shown = await show({
    render: () => [h('button', { onClick: open }, 'Open'), target('div', vActivateOnKey, click)],
  })
  ;(shown.getByRole('button', { name: 'Open' }).element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(shown.getByRole('button', { name: 'Book' })).toHaveFocus()
  expect(click).not.toHaveBeenCalled()
})

test('on the window a handler hears its keys wherever the focus is', async () => {
  const handler = vi.fn()
  await show({
    render: () =>
      target('div', vActivateOnKey, vi.fn(), { keys: ['Escape'], handler, useWindow: true }),
  })
  // Nothing in this test focuses the element. Enter isn't among its `keys`, so of the two presses
  // just Escape counts.
  await userEvent.keyboard('{Enter}{Escape}')
  expect(handler).toHaveBeenCalledTimes(1)
})
