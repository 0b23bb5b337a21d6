import type { Component } from 'vue'
import type { RouteRecordRaw } from 'vue-router'
import { fetchCode } from '@/core/fetchCode'
import { useGuiStore } from '@/ui/guiStore'
import { engineRoutes } from './engineRoutes'
import { settingsRoutes } from './settingsRoutes'
import { loadWideNavigation } from '../navigation/wideNavigation'

const notBuilt = () => import('../NotBuiltPage.vue')

/** With what wide pages have around them, so that it doesn't push the page aside later. */
async function authenticatedLayout() {
  const [{ AuthenticatedLayout }] = await Promise.all([
    import('../start-up/signedInParts'),
    useGuiStore().isMobile || loadWideNavigation(),
  ])
  return AuthenticatedLayout
}

const agendaPage = async () => (await import('../start-up/signedInParts')).AgendaPage

/** A page with the chat of the engine inside it. */
function withChat(
  name: string,
  path: string,
  component: () => Promise<Component> = notBuilt,
): RouteRecordRaw {
  return {
    path,
    name,
    component,
    children: [{ path: 'chat', name: `${name}.chat`, children: engineRoutes(`${name}.chat`) }],
  }
}

export const signedInRoutes: RouteRecordRaw[] = [
  {
    path: '/orvanta',
    name: 'orvanta',
    meta: { signedIn: true },
    children: engineRoutes('orvanta'),
  },
  {
    path: '/',
    name: 'authenticated',
    component: authenticatedLayout,
    meta: { signedIn: true },
    redirect: { name: 'authenticated.agenda' },
    children: [
      withChat('authenticated.agenda', '', agendaPage),
      {
        path: 'action/:params',
        name: 'authenticated.action',
        component: () => import('../ActionPage.vue'),
      },
      {
        path: 'register/card/:dbtoken/:carduid',
        name: 'authenticated.register-panel-card',
        component: () => import('@/access-card/RegisterPanelCard.vue'),
        props: true,
      },
      withChat('authenticated.week-view', 'week-view', () => import('@/week-view/WeekPage.vue')),
      withChat(
        'authenticated.live-view',
        'live-view',
        () => import('@/live-view/LiveViewPage.vue'),
      ),
      withChat('authenticated.scheduler', 'scheduler'),
      { path: 'scan', name: 'authenticated.scan', component: () => import('@/scan/ScanPage.vue') },
      withChat('authenticated.book', 'book', () => import('@/book/BookPage.vue')),
      {
        path: 'reservation-form',
        name: 'authenticated.reservation-form',
        component: () => import('@/reservation-form/ReservationFormPage.vue'),
      },
      {
        path: 'reservation-form/:reservationid/:occurrencedate',
        name: 'authenticated.reservation-form.edit',
        component: () => import('@/reservation-form/OpenReservationPage.vue'),
        props: true,
      },
      {
        path: 'reservation-summary/:reservationid/:occurrencedate',
        name: 'authenticated.reservation-summary',
        component: () => import('@/reservation-summary/ReservationSummaryPage.vue'),
        props: true,
      },
      settingsRoutes,
      {
        path: 'admin',
        name: 'authenticated.admin',
        component: () => import('@/card-rules/CardRuleSandbox.vue'),
        beforeEnter: async () =>
          (await fetchCode(() => import('@/card-rules/enterCardRules'))).enterCardRules(),
      },
    ],
  },
]
