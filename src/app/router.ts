import { createRouter, createWebHashHistory } from 'vue-router'
import { provideRouter } from '@/core/navigation'
import { useAuthkitStore } from '@/session/authkitStore'
import { routes } from './routes'

export const router = createRouter({ history: createWebHashHistory(), routes })

if (import.meta.env.DEV)
  router.addRoute({ path: '/gallery', component: () => import('./gallery/GalleryPage.vue') })

// Until somebody has signed in, a page of theirs isn't even fetched.
router.beforeEach(async (to) => {
  if (to.meta.signedIn) await useAuthkitStore().authenticated_promise()
})

provideRouter(router)
