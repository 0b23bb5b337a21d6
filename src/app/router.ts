import { createRouter, createWebHashHistory } from 'vue-router'
import { provideRouter } from '@/core/navigation'
import { routes } from './routes'

export const router = createRouter({ history: createWebHashHistory(), routes })

provideRouter(router)
