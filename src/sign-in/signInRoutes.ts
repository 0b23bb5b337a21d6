import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'
import { host } from '@/core/host'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useIntlStore } from '@/session/intlStore'
// Not lazy-loaded: the first page that anyone sees must not need a second round trip.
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
    // The page that the browser stays on after handing a sign-on return to the phone app.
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
      if (!authkit.isSignedIn) return { name: 'pre-login' }
      // Opened directly: start the sign-out, which navigates here again by itself.
      host().app().logout().catch(console.error)
      return false
    },
  },
]

function openSignIn(to: RouteLocationNormalized, from: RouteLocationNormalized) {
  const authkit = useAuthkitStore()
  if (authkit.isSignedIn) return from.matched.length ? false : '/'
  // Redirect before starting the statechart: a later redirect would interrupt its own navigation.
  if (to.name === 'pre-login.login' && !isPasswordAsked()) return { name: 'pre-login' }
  authkit.start()
  return true
}

/** The password form is only valid once an organisation has been looked up. */
function isPasswordAsked() {
  return useAuthkitStore().state.matches({ unauthenticated: 'login' })
}

function openLogin() {
  if (!isPasswordAsked()) return { name: 'pre-login' }
  // The organisation may have custom texts; the form doesn't wait for them.
  useIntlStore().loadDbLoginTranslations().catch(console.error)
  return true
}

async function loadTexts() {
  try {
    await useIntlStore().loadDefaultLoginTranslations()
  } catch (error) {
    // Continue: signing in works even without the texts.
    console.error(error)
  }
}

/** Passes a sign-on return to the phone app, or to the statechart, which reads it on page load. */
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
