/*
 * Takes the connection away and back by dispatching the window's own events while a field is being
 * filled in, and checks that focus and text survive.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { show } from '@/core/testing'
import OfflineScreen from './OfflineScreen.vue'

test('whoever was typing when the connection went goes on where they were', async () => {
  await show({ render: () => h('div', { id: 'app' }, [h('input'), h(OfflineScreen)]) })
  await page.getByRole('textbox').fill('half a')
  window.dispatchEvent(new Event('offline'))
  await expect.element(page.getByText('You are offline')).toBeVisible()
  // Typed while offline, so it must not reach the field: the final value lacks it.
  await userEvent.keyboard(' lost')
  window.dispatchEvent(new Event('online'))
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard(' sentence')
  await expect.element(page.getByRole('textbox')).toHaveValue('half a sentence')
})
