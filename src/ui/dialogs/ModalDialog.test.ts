import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref, Transition, useTemplateRef } from 'vue'
import { show } from '@/core/testing'
import { useModalStore } from '../modalStore'
import ModalRoot from '../panels/ModalRoot.vue'
import AlertDialog from './AlertDialog.vue'
import ModalDialog from './ModalDialog.vue'
import OverlayModal from './OverlayModal.vue'
import { useOverlay } from './useOverlay'

function showPage(draw: () => unknown) {
  return show(defineComponent({ render: () => [draw(), h(ModalRoot)] }))
}

test.for([
  { press: 'Save', given: ['onClose', 'onCancel', 'onSubmit'], told: 'onSubmit' },
  { press: 'Leave', given: ['onClose', 'onCancel', 'onSubmit'], told: 'onCancel' },
  { press: 'Leave', given: ['onClose', 'onSubmit'], told: 'onClose' },
])('"$press" tells $told alone, once, after the fade-out', async ({ press, given, told }) => {
  const calls: string[] = []
  const listeners = Object.fromEntries(given.map((name) => [name, () => calls.push(name)]))
  await showPage(() =>
    h(ModalDialog, listeners, {
      default: ({ fns }: { fns: Record<'submit' | 'cancel', () => void> }) => [
        // A child's transition must not be mistaken for the dialog's.
        h('button', { style: 'transition: opacity 10ms', onClick: fns.submit }, 'Save'),
        h('button', { onClick: fns.cancel }, 'Leave'),
      ],
    }),
  )
  const button = page.getByRole('button', { name: press })
  await expect.element(button).toBeVisible()
  // Click synchronously: the fade-out could end before a real second click.
  const element = button.element() as HTMLElement
  element.click()
  element.click()
  page.getByRole('button', { name: 'Save' }).element().setAttribute('style', 'opacity: 0.5')
  expect(calls).toEqual([])
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(calls).toEqual([told])
})

test('of two dialogs Escape closes the upper one, and the page stays locked', async () => {
  const open = ref(['Lower', 'Upper'])
  await showPage(() =>
    open.value.map((name) =>
      h(
        ModalDialog,
        {
          key: name,
          'aria-label': name,
          onClose: () => open.value.splice(open.value.indexOf(name)),
        },
        () => h('button', name),
      ),
    ),
  )
  await expect.element(page.getByRole('button', { name: 'Upper' })).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => open.value).toEqual(['Lower'])
  await expect.element(page.getByRole('button', { name: 'Lower' })).toHaveFocus()
  expect(useModalStore().modalOpen).toBe(true)
  expect(document.documentElement.style.overflow).toBe('hidden')
})

test('a dialog that takes the place of another gives the focus back to what had opened that one', async () => {
  const open = ref<string>()
  await showPage(() => [
    h('button', { onClick: () => (open.value = 'Saving') }, 'Book'),
    open.value &&
      h(OverlayModal, { key: open.value, label: open.value }, () => h('button', open.value)),
  ])
  const book = page.getByRole('button', { name: 'Book' })
  await book.click()
  await expect.element(page.getByRole('button', { name: 'Saving' })).toHaveFocus()
  open.value = 'Refused'
  await expect.element(page.getByRole('button', { name: 'Refused' })).toHaveFocus()
  open.value = undefined
  await expect.element(book).toHaveFocus()
})

test('an alert begins with its title, and without a listener only its buttons close it', async () => {
  const click = vi.fn()
  const buttons = [{ buttonText: 'Retry', id: 1 }, { buttonText: 'Cancel' }]
  await showPage(() => h(AlertDialog, { title: 'Not saved', buttons, onClick: click }))
  await expect.poll(() => document.activeElement?.textContent).toBe('Not saved')
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Retry' }).click()
  expect(click.mock.calls).toEqual([[buttons[0]]])
})

test('clicks in an overlay stay there, and its owner hears of those beside it', async () => {
  const outside = vi.fn()
  const onPage = vi.fn()
  await showPage(() =>
    h('div', { onClick: onPage }, [
      h(OverlayModal, { label: 'Calendar', onOutsideClick: outside }, () =>
        h('input', { type: 'checkbox' }),
      ),
    ]),
  )
  const box = page.getByRole('checkbox')
  await box.click()
  await expect.element(box).not.toBeChecked()
  expect(outside).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('dialog').click({ position: { x: 5, y: 5 } })
  expect(outside).toHaveBeenCalledTimes(2)
  await expect.element(page.getByRole('dialog')).toBeVisible()
})

test('an overlay that a transition draws gives the focus back to what opened it', async () => {
  const isOpen = ref(false)
  const Fading = defineComponent(() => {
    const large = useTemplateRef<HTMLElement>('large')
    useOverlay({ element: () => large.value, onEscape: () => (isOpen.value = false) })
    return () =>
      h(Transition, () => (isOpen.value ? h('div', { ref: 'large' }, h('button', 'Inside')) : null))
  })
  await showPage(() => [h('button', { onClick: () => (isOpen.value = true) }, 'Open'), h(Fading)])
  await page.getByRole('button', { name: 'Open' }).click()
  await expect.element(page.getByRole('button', { name: 'Inside' })).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('button', { name: 'Open' })).toHaveFocus()
})
