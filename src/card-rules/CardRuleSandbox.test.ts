/*
 * Drives the sandbox in a browser as a signed-in administrator: makes a sample reservation, sets a
 * number, and saves two rules in turn. The first rule objects and takes the card away, the second
 * changes its text.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import { provideHost } from '@/core/host'
import { serve, serveDemo, show } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import CardRuleSandbox from './CardRuleSandbox.vue'

test('a rule is tried on a sample that the server never hears of', async () => {
  await serveDemo()
  const saves = serve('Save6', { id: '1' })
  serve('chat/hooks', {})
  // Holds the sandbox back until the sign-in, host settings, users and settings are in place. The
  // modal root is there from the start.
  const isReady = ref(false)
  await show(defineComponent({ render: () => [isReady.value && h(CardRuleSandbox), h(ModalRoot)] }))
  await signInToDemo('admin')
  provideHost({ settings: useSettingsStore })
  await Promise.all([useUserStore().loadUsers(), useSettingsStore().initSettings()])
  isReady.value = true

  await page.getByRole('button', { name: 'Meeting rooms' }).click()
  await page.getByLabelText('Subject').fill('Sample')
  await page.getByRole('button', { name: 'Confirm reservation' }).click()
  await expect.element(page.getByText('Sample', { exact: true })).toBeVisible()
  // The sample's check-in opened half an hour ago.
  await expect.element(page.getByText('Check in', { exact: true })).toBeVisible()

  await page.getByLabelText('Number', { exact: true }).fill('48213')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent('48213')

  const code = page.getByLabelText('Code')
  // Text passed to `exec` is an objection. It appears in a dialog, and once that is closed the
  // card is gone.
  await code.fill("exec('Not this card')")
  await page.getByRole('button', { name: 'Save' }).last().click()
  await page.getByRole('dialog').getByRole('button').click()
  await expect.element(page.getByText('Sample', { exact: true })).not.toBeInTheDocument()
  // `exec` without an argument raises no objection, so the card returns with the new first line.
  await code.fill("reservationCard.line1 = 'Changed'; exec()")
  await page.getByRole('button', { name: 'Save' }).last().click()
  await expect.element(page.getByText('Changed', { exact: true })).toBeVisible()
  // Neither confirming the reservation nor saving the rules may have sent a `Save6` request.
  expect(saves).toEqual([])
})
