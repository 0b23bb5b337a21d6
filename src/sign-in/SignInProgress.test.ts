import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { serve, show } from '@/core/testing'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import SignInProgress from './SignInProgress.vue'

vi.mock('@capacitor/app', () => ({
  App: { addListener: async () => ({ remove: async () => {} }) },
}))

test.each(['web', 'ios'])(
  'single sign-on on %s tells of another window once it is open',
  async (platform) => {
    vi.stubGlobal('Capacitor', { getPlatform: () => platform })
    const open = vi.spyOn(window, 'open').mockReturnValue({} as Window)
    onTestFinished(() => open.mockRestore())
    let answer: (response: Response) => void = () => {}
    serve('LoginPreLoaded', { Token: 'sso', Tenant: 'identity' })
    const asked = serve(
      'MsSsoLoginUrl',
      () => new Promise<Response>((resolve) => (answer = resolve)),
    )
    await show({ render: () => [h(SignInProgress), h(ModalRoot)] })
    const authkit = useAuthkitStore()
    onTestFinished(() => authkit.$dispose())
    authkit.start()
    authkit.send({ type: 'SET_DB_TOKEN', entrydomain: 'sso' })
    await vi.waitFor(() => expect(asked).toHaveLength(1))
    const progress = page.getByRole('dialog')
    await expect.element(progress).toHaveTextContent('Loading')

    answer(
      platform === 'web'
        ? new Response(null, { status: 503 })
        : Response.json('https://sign-on.example/'),
    )
    const next = platform === 'web' ? 'sign-on didn’t work' : 'another window'
    await expect.element(progress).toHaveAccessibleName(expect.stringContaining(next))
  },
)
