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

/** Whether it is a chat that opens over the other page, or in place of another chat there. */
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
      // Never shown: each way in leads elsewhere.
      component: { render: () => null },
      meta: { signedIn: true },
      beforeEnter(to, from) {
        // It may be a signed-in page, whose address was not worked out yet.
        if (addLaterRoutes()) return to.fullPath
        // A link of the custom scheme, opened while the application runs.
        if (to.path.startsWith('/fennoro:')) useAppMobileStore().openLink(to.fullPath.slice(1))
        // Stays on the page it came from; on a first load there is none.
        return from.matched.length ? false : '/'
      },
    },
  ]),
  scrollBehavior(to, from, saved) {
    // The first page is at its top already, and scrolling there would have it laid out an extra time.
    const isOtherPage =
      from.matched.length > 0 && to.path !== from.path && !(isChat(to, from) || isChat(from, to))
    return saved ?? (isOtherPage ? { top: 0 } : false)
  },
})

if (import.meta.env.DEV)
  router.addRoute({ path: '/gallery', component: () => import('../gallery/GalleryPage.vue') })

router.beforeEach(async (to, from) => {
  if (!to.meta.signedIn) return true
  // The sign-in pages stay, unless there is no page yet: then the sign-in decides.
  if (!useAuthkitStore().token && from.matched.length) return false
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

router.onError(async (error, { fullPath, meta }) => {
  console.error(error)
  const { hasOpened } = useAppMobileStore()
  // During the start-up there is more to say than that.
  if (meta.signedIn && !hasOpened) return
  if (failedPage === fullPath && (await canReload())) {
    location.hash = fullPath
    location.reload()
    return
  }
  failedPage = fullPath
  // The sign-in pages tell it themselves.
  if (hasOpened) useToastStore().addMessage(useIntlStore().t('login.page-fail'))
})

provideRouter(router, signedInRoutes)
