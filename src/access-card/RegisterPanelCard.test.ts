import { expect, test, vi } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { host, provideHost } from '@/core/host'
import { expectAccessible, serve, show } from '@/core/testing'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import RegisterPanelCard from './RegisterPanelCard.vue'

const REGISTER = 'PanelWS.svc/RegisterCard'

function showPage(link: { dbtoken: string; carduid: string }) {
  const page = defineComponent(() => {
    provideHost({ authkit: useAuthkitStore })
    useAuthkitStore().authData = { logintoken: 'T', userid: 7, dbtoken: 'demo' }
    return () => h(RegisterPanelCard, link)
  })
  return show(page)
}

const register = { name: 'Register access card' }

test('a link registers nothing by itself, and one press its card', async () => {
  let answer: (isRegistered: boolean) => void = () => {}
  const requests = serve(REGISTER, () => new Promise((resolve) => (answer = resolve)), 503, true)
  const link = reactive({ dbtoken: 'demo', carduid: '04 a2/B6' })
  const page = await showPage(link)
  await expect.element(page.getByText('04 a2/B6')).toBeVisible()
  await expectAccessible(page)
  expect(requests).toEqual([])

  await page.getByRole('button', register).click()
  await expect.element(page.getByText('Loading')).toBeVisible()
  answer(true)
  await expect.element(page.getByText('Your access card is registered')).toBeVisible()

  // A new link asks for confirmation again, and an unanswered request can be retried.
  link.carduid = '7'
  await page.getByRole('button', register).click()
  await expect.element(page.getByText('It isn’t known yet')).toBeVisible()
  await page.getByRole('button', register).click()
  await expect.element(page.getByText('Your access card is registered')).toBeVisible()
  const body = { token: 'T', userid: 7, cardtype: '' }
  expect(requests.map((request) => request.body)).toEqual([
    { ...body, carduid: '04 a2/B6' },
    { ...body, carduid: '7' },
    { ...body, carduid: '7' },
  ])
})

test.each([undefined, 403])('an answer that names no success is none: %s', async (answer) => {
  serve(REGISTER, answer)
  const page = await showPage({ dbtoken: 'demo', carduid: '1' })
  await page.getByRole('button', register).click()
  await expect.element(page.getByText('couldn’t be registered')).toBeVisible()
})

test('the card of another organisation can’t be registered, only left', async () => {
  const resetPath = vi.fn<() => void>()
  const app = { ...host().app(), resetPath }
  provideHost({ app: () => app })
  const page = await showPage({ dbtoken: 'Demo', carduid: '1' })
  await expect.element(page.getByText('another organisation')).toBeVisible()
  expect(page.getByRole('button', register).elements()).toEqual([])
  await page.getByRole('button', { name: 'OK' }).click()
  expect(resetPath).toHaveBeenCalled()
})
