import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'
import { host } from '@/core/host'
import { useAuthkitStore } from '@/session/authkitStore'
import { useIntlStore } from '@/session/intlStore'
import { isKnownServer, serverHost } from '@/session/servers'
import { readSignOnReturn } from '@/session/signOnReturn'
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
    beforeEnter: [takeUpSignOn, loadTexts],
  },
  // Where a return for the phone app leaves the browser.
  { path: '/code', name: 'code-for-app', component: emptyPage, beforeEnter: loadTexts },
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
  const entrydomain = to.params.entry_domain
  if (authkit.start() && typeof entrydomain === 'string' && entrydomain)
    authkit.send({ type: 'SET_DB_TOKEN', entrydomain })
  return true
}

/** The password form belongs to an organisation that was looked up before. */
function openLogin() {
  if (!useAuthkitStore().state.matches({ unauthenticated: 'login' })) return { name: 'pre-login' }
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

/** A sign-on return goes to the phone app, to the server that issued it, or on to the sign-in. */
function takeUpSignOn(to: RouteLocationNormalized) {
  const authkit = useAuthkitStore()
  const { source, url } = to.params
  if (!authkit.isWeb) return true
  if (source !== 'true') {
    openInApp(to)
    return true
  }
  const verificationcode = readSignOnReturn(`#${to.fullPath}`, true)
  if (!verificationcode || !isKnownServer(String(url))) return { name: 'pre-login' }
  const issuer = serverHost(String(url))
  if (issuer !== location.host) {
    location.replace(`https://${issuer}${location.pathname}#${to.fullPath}`)
    return false
  }
  authkit.start()
  authkit.send({ type: 'VERIFY_SSO_CODE', verificationcode })
  return true
}

function openInApp(to: RouteLocationNormalized) {
  location.assign(`fennoro://#${to.fullPath}`)
}
