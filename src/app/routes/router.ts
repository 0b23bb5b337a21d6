import { createRouter, createWebHashHistory, type RouteLocationNormalized } from 'vue-router'
import { canReload } from '@/core/fetchCode'
import { fetchedPages } from '@/core/fetchedPages'
import { addLaterRoutes, provideRouter } from '@/core/navigation'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useIntlStore } from '@/session/intlStore'
import { signInRoutes } from '@/sign-in/signInRoutes'
import { useToastStore } from '@/ui/toasts/toastStore'
import { useAppMobileStore } from '../start-up/appMobileStore'
import { signedInRoutes } from './signedInRoutes'

/** Whether the first route is a chat over `other`, or over the same page as the chat `other`. */
function isChat({ meta }: RouteLocationNormalized, other: RouteLocationNormalized) {
  return !!meta.chatOver && meta.chatOver === (other.meta.chatOver ?? other.name)
}

export const router = createRouter({
  history: createWebHashHistory(),
  routes: fetchedPages([
    ...signInRoutes,
    {
      path: '/:path(.*)*',
      name: 'not-found',
      // Never rendered: `beforeEnter` always redirects or cancels.
      component: { render: () => null },
      meta: { signedIn: true },
      beforeEnter(to, from) {
        // It may be a signed-in page whose route hasn't been added yet.
        if (addLaterRoutes()) return to.fullPath
        // A link of the custom scheme, opened while the application runs.
        if (to.path.startsWith('/fennoro:')) useAppMobileStore().openLink(to.fullPath.slice(1))
        // Stays on the page it came from; on a first load there is none.
        return from.matched.length ? false : '/'
      },
    },
  ]),
  scrollBehavior(to, from, saved) {
    // Don't scroll the first page: it is at the top already, and scrolling forces an extra layout.
    const isOtherPage =
      from.matched.length > 0 && to.path !== from.path && !(isChat(to, from) || isChat(from, to))
    return saved ?? (isOtherPage ? { top: 0 } : false)
  },
})

// The browser itself adds an entry for an address that is typed into the open page. Vue Router numbers
// it like the entry before, so a later Back between them would look like no step at all.
router.options.history.listen((to, back, { delta }) => {
  const { state } = router.options.history
  if (delta || to === back) return
  // Vue Router first keeps the former page's scroll position under the former number.
  queueMicrotask(() => {
    Object.assign(state, { back, position: Number(state.position) + 1 })
    history.replaceState(state, '')
  })
})

if (import.meta.env.DEV)
  router.addRoute({ path: '/gallery', component: () => import('../gallery/GalleryPage.vue') })

router.beforeEach(async (to, from) => {
  if (!to.meta.signedIn) return true
  // Signed out: stay on the current page. On the first navigation, wait for the sign-in instead.
  if (!useAuthkitStore().isSignedIn && from.matched.length) return false
  const { loaded, ready } = useAppMobileStore()
  await loaded()
  if (to.name !== 'authenticated.agenda') await ready()
  return true
})

/** The page that didn't open at the last try. */
let failedPage = ''

router.afterEach((_to, _from, failure) => {
  if (!failure) failedPage = ''
})

router.onError(async (error, { fullPath, meta }, from) => {
  console.error(error)
  // Another page has opened meanwhile, so nobody waits for this one.
  if (from !== router.currentRoute.value) return
  const { hasOpened } = useAppMobileStore()
  // The start-up handles its own failures.
  if (meta.signedIn && !hasOpened) return
  if (failedPage === fullPath && (await canReload())) {
    location.hash = fullPath
    location.reload()
    return
  }
  failedPage = fullPath
  // The sign-in pages have no toasts; they show their own errors.
  if (hasOpened) useToastStore().addMessage(useIntlStore().t('login.page-fail'))
})

provideRouter(router, signedInRoutes)
