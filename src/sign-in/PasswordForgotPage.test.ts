import { expect, test, vi } from 'vitest'
import { serve, show } from '@/core/testing'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import PasswordForgotPage from './PasswordForgotPage.vue'

const routes = [{ path: '/login', name: 'pre-login.login', component: { render: () => null } }]

test('a reminder counts as sent only when it was, and can be repeated after a while', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const asked = serve('SendPasswordReminderForEmail', 503, {})
  const form = await show(PasswordForgotPage, {}, {}, routes)
  expect(useAuthkitStore().dbtoken).toBeUndefined()
  const send = form.getByRole('button', { name: 'Send email' })
  await form.getByLabelText('Organisation').fill('demo')
  await form.getByRole('textbox', { name: 'Email' }).fill('mira')
  await expect.element(send).toBeDisabled()
  await form.getByRole('textbox', { name: 'Email' }).fill('mira@demo.example')

  await send.click()
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  await expect.element(send).toBeDisabled()
  expect(form.getByRole('status').element().textContent).toBe('')
  await expect.element(form.getByRole('alert').last()).toHaveTextContent(/\S/)

  vi.advanceTimersByTime(3000)
  await send.click()
  const again = form.getByRole('button', { name: 'Send it again' })
  await expect.element(again).toBeDisabled()
  await expect.element(form.getByRole('status')).toHaveTextContent('on its way')

  vi.advanceTimersByTime(3000)
  await again.click()
  await vi.waitFor(() => expect(asked).toHaveLength(3))
  expect(asked[2].body).toEqual({ token: 'demo', email: 'mira@demo.example' })
})
