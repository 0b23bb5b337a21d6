import { expect } from 'vitest'
import { userEvent, type Locator } from 'vitest/browser'
import { defineComponent, h, Suspense, type Component } from 'vue'
// Imported up front, so that loading it doesn't count towards the first test's timeout.
import '../../../demo/server'
import type { DemoServer } from '../../../demo/server'
import { serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserStore } from '@/people/userStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import OperationOverlay from '@/ui/operations/OperationOverlay.vue'
import ModalRoot from '@/ui/panels/ModalRoot.vue'

const places = ['contacts.index', 'contact', 'groups.index', 'group', 'public-groups.index']

/** Renders a settings page for tests, signed in as a user of the demo organisation. */
export async function showSettingsPage(page: Component, props = {}, who = 'employee') {
  const SignedIn = defineComponent({
    async setup() {
      await signInToDemo(who)
      await Promise.all([useUserStore().loadUsers(), useSettingsStore().initForAgenda()])
      return () => [h(page, props), h(ModalRoot), h(OperationOverlay)]
    },
  })
  return show(
    { render: () => h(Suspense, null, { default: () => h('div', [h(SignedIn)]) }) },
    {},
    {},
    places.map((place) => ({
      path: `/${place}`,
      name: `authenticated.settings.${place}`,
      component: { render: () => h('p', `Opened ${place}`) },
    })),
  )
}

/** The demo server handles every request to `path`, but the first response is replaced by a 502. */
export async function loseFirstAnswer(path: string) {
  const demo = await serveDemo()
  let isLost = false
  return serve(path, async (asked: AskedRequest) => {
    const answer = await pass(demo, asked)
    if (isLost) return answer
    isLost = true
    return new Response('<html>Bad gateway</html>', { status: 502 })
  })
}

/** Simulates leaving by reload: fires `pagehide`, which stores the input, and removes the page. */
export function leaveByReload(page: Locator) {
  window.dispatchEvent(new Event('pagehide'))
  page.element().remove()
}

export function pass(demo: DemoServer, { url, method, headers, body }: AskedRequest) {
  return demo.fetch(new Request(url, { method, headers, body: JSON.stringify(body) }))
}

/** Uploads a small PNG in the picture panel, which must be open. */
export async function choosePicture(page: Locator) {
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = 8
  canvas.getContext('2d')?.fillRect(0, 0, 8, 8)
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve))
  const file = new File(blob ? [blob] : [], 'face.png', { type: 'image/png' })
  const panel = page.getByRole('dialog')
  await expect.element(panel.getByRole('button', { name: 'Add new photo' })).toBeVisible()
  const input = panel.element().querySelector<HTMLElement>('input[type=file]')
  if (!input) throw new Error('No picture can be chosen')
  await userEvent.upload(input, file)
}
