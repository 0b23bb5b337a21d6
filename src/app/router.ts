import { createRouter, createWebHashHistory } from 'vue-router'
import { provideRouter } from '@/core/navigation'
import { routes } from './routes'

export const router = createRouter({ history: createWebHashHistory(), routes })

if (import.meta.env.DEV)
  router.addRoute({ path: '/gallery', component: () => import('./gallery/GalleryPage.vue') })

provideRouter(router)
