import { expect, test, vi } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { host, provideHost } from '@/core/host'
import { expectAccessible, serve, show } from '@/core/testing'
import { useAuthkitStore } from '@/session/authkitStore'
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

test('a link registers its card, and the next link its own', async () => {
  let answer: (isRegistered: boolean) => void = () => {}
  const requests = serve(REGISTER, () => new Promise((resolve) => (answer = resolve)), false)
  const link = reactive({ dbtoken: 'demo', carduid: '04 a2/B6' })
  const page = await showPage(link)
  await expect.element(page.getByText('Loading')).toBeVisible()
  await expect.poll(() => requests.length).toBe(1)
  answer(true)
  await expect.element(page.getByText('Your access card is registered')).toBeVisible()
  await expectAccessible(page)

  link.carduid = 'taken'
  await expect.element(page.getByText('couldn’t be registered')).toBeVisible()
  const body = { token: 'T', userid: 7, cardtype: '' }
  expect(requests.map((request) => request.body)).toEqual([
    { ...body, carduid: '04 a2/B6' },
    { ...body, carduid: 'taken' },
  ])
})

test.each([
  ['demo', 503, 'couldn’t be registered', 1],
  ['demo', undefined, 'couldn’t be registered', 1],
  ['Demo', true, 'another organisation', 0],
])('a card of “%s” with the answer %s is not registered', async (dbtoken, answer, text, asked) => {
  const resetPath = vi.fn<() => void>()
  const app = { ...host().app(), resetPath }
  provideHost({ app: () => app })
  const requests = serve(REGISTER, answer)
  const page = await showPage({ dbtoken, carduid: '1' })
  await expect.element(page.getByText(text)).toBeVisible()
  expect(requests).toHaveLength(asked)
  await page.getByRole('button', { name: 'OK' }).click()
  expect(resetPath).toHaveBeenCalled()
})
