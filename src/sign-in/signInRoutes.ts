import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'
import { host } from '@/core/host'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useIntlStore } from '@/session/intlStore'
// Not fetched on demand: the first page that anyone sees must not take a second trip.
import EntryDomainPage from './EntryDomainPage.vue'
import PreLoginLayout from './PreLoginLayout.vue'

const emptyPage = () => import('./EmptyPage.vue')

/** The pages outside the signed-in part of the application. */
export const signInRoutes: RouteRecordRaw[] = [
  {
    path: '/auth',
    component: PreLoginLayout,
    beforeEnter: [openSignIn, loadTexts],
    children: [
      { path: '', name: 'pre-login', component: EntryDomainPage },
      {
        path: 'login/:entry_domain?',
        name: 'pre-login.login',
        component: () => import('./LoginPage.vue'),
        beforeEnter: openLogin,
      },
      {
        path: 'choose',
        name: 'pre-login.choose',
        component: emptyPage,
        beforeEnter() {
          useAuthkitStore().start()
          useAuthkitStore().send({ type: 'SET_CHOOSE_SSO' })
        },
      },
      {
        path: 'password-forgot',
        name: 'pre-login.password-forgot',
        component: () => import('./PasswordForgotPage.vue'),
      },
    ],
  },
  {
    path: '/code/:source/:token/:url/:code/:id',
    name: 'code',
    component: emptyPage,
    beforeEnter: takeUpSignOn,
  },
  {
    // Where a return for the phone app leaves the browser.
    path: '/code',
    name: 'code-for-app',
    component: emptyPage,
    beforeEnter: () => useAuthkitStore().state.matches({ unauthenticated: 'code_for_app' }) || '/',
  },
  {
    path: '/code/:token/:url/:code/:id',
    name: 'oldcode',
    component: emptyPage,
    beforeEnter(to) {
      const { isWeb } = useAuthkitStore()
      if (isWeb && sessionStorage.getItem('ssoinit')) {
        sessionStorage.removeItem('ssoinit')
        return true
      }
      if (isWeb) openInApp(to)
      return { path: '/', replace: true }
    },
  },
  {
    path: '/logout',
    name: 'logout',
    component: () => import('./LogoutPage.vue'),
    beforeEnter() {
      const authkit = useAuthkitStore()
      if (authkit.unauthenticating) return true
      if (!authkit.token) return { name: 'pre-login' }
      // Opened by hand: the sign-out comes back here itself.
      host().app().logout().catch(console.error)
      return false
    },
  },
]

function openSignIn(to: RouteLocationNormalized, from: RouteLocationNormalized) {
  const authkit = useAuthkitStore()
  if (authkit.token) return from.matched.length ? false : '/'
  // At once: a later redirect would get in the way of the sign-in, which opens its pages itself.
  if (to.name === 'pre-login.login' && !isPasswordAsked()) return { name: 'pre-login' }
  authkit.start()
  return true
}

/** The password form belongs to an organisation that was looked up before. */
function isPasswordAsked() {
  return useAuthkitStore().state.matches({ unauthenticated: 'login' })
}

function openLogin() {
  if (!isPasswordAsked()) return { name: 'pre-login' }
  // The organisation may have words of its own; the form doesn't wait for them.
  useIntlStore().loadDbLoginTranslations().catch(console.error)
  return true
}

async function loadTexts() {
  try {
    await useIntlStore().loadDefaultLoginTranslations()
  } catch (error) {
    // A page without its texts still lets people in.
    console.error(error)
  }
}

/** A sign-on return goes to the phone app, or is taken up by the sign-in when the page starts. */
function takeUpSignOn(to: RouteLocationNormalized, from: RouteLocationNormalized) {
  const isRunning = from.matched.length > 0
  if (to.params.source === 'false') {
    openInApp(to)
    return !isRunning
  }
  if (!isRunning) return { name: 'pre-login' }
  location.reload()
  return new Promise<false>(() => {})
}

function openInApp(to: RouteLocationNormalized) {
  location.assign(`fennoro://#${to.fullPath}`)
}
