import type { Component } from 'vue'
import type { RouteRecordRaw } from 'vue-router'
import type { chatPages } from '@/core/chatPages'
import { useGuiStore } from '@/ui/guiStore'
import { engineRoutes } from './engineRoutes'
import { guard, page } from './page'
import { settingsRoutes } from './settingsRoutes'
import { loadWideNavigation } from '../navigation/wideNavigation'

/** Also loads the wide navigation, so that it doesn't shift the page by arriving later. */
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
        component: page('ActionPage'),
      },
      {
        path: 'register/card/:dbtoken/:carduid',
        name: 'authenticated.register-panel-card',
        component: page('RegisterPanelCard'),
        props: true,
      },
      ...withEngine('authenticated.week-view', 'week-view', page('WeekPage')),
      ...withEngine('authenticated.live-view', 'live-view', page('LiveViewPage')),
      ...withEngine('authenticated.scheduler', 'scheduler', page('SchedulerPage')).map((route) => ({
        ...route,
        beforeEnter: guard('enterScheduler'),
      })),
      { path: 'scan', name: 'authenticated.scan', component: page('ScanPage') },
      ...withEngine('authenticated.book', 'book', page('BookPage')),
      {
        path: 'reservation-form',
        name: 'authenticated.reservation-form',
        component: page('ReservationFormPage'),
      },
      {
        path: 'reservation-form/:reservationid/:occurrencedate',
        name: 'authenticated.reservation-form.edit',
        component: page('OpenReservationPage'),
        props: true,
      },
      {
        path: 'reservation-summary/:reservationid/:occurrencedate',
        name: 'authenticated.reservation-summary',
        component: page('ReservationSummaryPage'),
        props: true,
      },
      settingsRoutes,
      {
        path: 'admin',
        name: 'authenticated.admin',
        component: page('CardRuleSandbox'),
        beforeEnter: guard('enterCardRules'),
      },
    ],
  },
]
