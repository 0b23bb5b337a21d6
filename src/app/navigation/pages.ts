/*
 * Describes each main page once, with its tab id, icon, text keys and target route, so that
 * different menus can share the same entries. The targets are route names, not paths: a path can
 * change freely, but a renamed route must be renamed here too. `useReservationPages` picks from
 * these same objects rather than copying them.
 */
import { computed } from 'vue'
import { NAVIGATION_TABS } from '@/app/navigation/navigationTabs'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'

/** The pages that the tab bar, the sidebar and the main menu lead to. */
export const pages = {
  agenda: {
    tab: NAVIGATION_TABS.AGENDA,
    icon: 'view-agenda',
    label: 'common.menu.agenda-short',
    title: 'mobile.page-title.agenda',
    to: { name: 'authenticated.agenda' },
  },
  weekView: {
    tab: NAVIGATION_TABS.WEEK_VIEW,
    icon: 'view-week',
    label: 'common.menu.week-view-short',
    title: 'mobile.page-title.week-view',
    to: { name: 'authenticated.week-view' },
  },
  liveView: {
    tab: NAVIGATION_TABS.LIVE_VIEW,
    icon: 'map',
    label: 'common.menu.live-view-short',
    title: 'mobile.page-title.live-view',
    to: { name: 'authenticated.live-view' },
  },
  scheduler: {
    tab: NAVIGATION_TABS.SCHEDULER,
    icon: 'view-grid',
    label: 'common.menu.scheduler-short',
    title: 'mobile.page-title.scheduler',
    to: { name: 'authenticated.scheduler' },
  },
  scanner: {
    tab: NAVIGATION_TABS.SCAN,
    icon: 'barcode-scan',
    label: 'common.menu.scanner-short',
    title: 'mobile.page-title.scanner',
    to: { name: 'authenticated.scan' },
  },
  settings: {
    tab: NAVIGATION_TABS.PROFILE_SETTING,
    icon: 'cog',
    label: 'common.menu.settings-short',
    title: 'mobile.page-title.settings',
    to: { name: 'authenticated.settings' },
  },
  admin: {
    tab: NAVIGATION_TABS.ADMIN,
    icon: 'wrench',
    label: 'mobile.page-title.admin',
    title: 'mobile.page-title.admin',
    to: { name: 'authenticated.admin' },
  },
}

/** The pages that show reservations, without those that feature flags turn off. */
export function useReservationPages() {
  const flags = useFeatureFlagsStore()
  // Computed, so the list follows the flags when they change. The agenda depends on no flag, which
  // keeps the list from ever being empty, and the order stays fixed: with only the scheduler
  // turned on, it is agenda, scheduler.
  return computed(() => [
    pages.agenda,
    ...(flags.isWeekViewEnabled ? [pages.weekView] : []),
    ...(flags.isLiveViewEnabled ? [pages.liveView] : []),
    ...(flags.isSchedulerEnabled ? [pages.scheduler] : []),
  ])
}
