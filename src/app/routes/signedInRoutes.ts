import type { Component } from 'vue'
import type { RouteRecordRaw } from 'vue-router'
import type { chatPages } from '@/core/chatPages'
import { fetchCode } from '@/core/fetchCode'
import { useGuiStore } from '@/ui/guiStore'
import { engineRoutes } from './engineRoutes'
import { settingsRoutes } from './settingsRoutes'
import { loadWideNavigation } from '../navigation/wideNavigation'

/** With what wide pages have around them, so that it doesn't push the page aside later. */
async function authenticatedLayout() {
  const [{ AuthenticatedLayout }] = await Promise.all([
    import('../start-up/signedInParts'),
    useGuiStore().isMobile || loadWideNavigation(),
  ])
  return AuthenticatedLayout
}

const agendaPage = async () => (await import('../start-up/signedInParts')).AgendaPage

/** A page with the engine mounted at it, so that chats open over it. */
function withEngine(
  name: (typeof chatPages)[number],
  path: string,
  page: () => Promise<Component>,
): RouteRecordRaw[] {
  return [
    { path, name, component: page },
    ...engineRoutes(`${name}.chat`, path ? `${path}/chat` : 'chat', { name, page }),
  ]
}

export const signedInRoutes: RouteRecordRaw[] = [
  {
    path: '/',
    name: 'authenticated',
    component: authenticatedLayout,
    meta: { signedIn: true },
    redirect: { name: 'authenticated.agenda' },
    children: [
      ...withEngine('authenticated.agenda', '', agendaPage),
      ...engineRoutes('orvanta', 'orvanta', { name: 'authenticated.agenda', page: agendaPage }),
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
      ...withEngine(
        'authenticated.week-view',
        'week-view',
        () => import('@/week-view/WeekPage.vue'),
      ),
      ...withEngine(
        'authenticated.live-view',
        'live-view',
        () => import('@/live-view/LiveViewPage.vue'),
      ),
      ...withEngine(
        'authenticated.scheduler',
        'scheduler',
        () => import('@/scheduler/SchedulerPage.vue'),
      ).map((route) => ({
        ...route,
        beforeEnter: async () =>
          (await fetchCode(() => import('@/scheduler/enterScheduler'))).enterScheduler(),
      })),
      { path: 'scan', name: 'authenticated.scan', component: () => import('@/scan/ScanPage.vue') },
      ...withEngine('authenticated.book', 'book', () => import('@/book/BookPage.vue')),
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
