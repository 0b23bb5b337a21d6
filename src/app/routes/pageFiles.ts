/*
 * Holds the loaders that `page` and `guard` look up by key, once the signed-in parts have been
 * fetched. Nothing here is imported until its function is called. The keys are also the type of
 * the names that those two accept, so renaming one makes the type check point out the routes that
 * use it.
 */
import { fetchCode } from '@/core/fetchCode'

/**
 * The lazy imports of the signed-in pages. Separate from the routes, which are in the first bundle:
 * otherwise that bundle would list these files and all their dependencies.
 */
export const pageFiles = {
  // Each path is written out in full, since the bundler needs a literal import to give a page its
  // own chunk.
  ActionPage: () => import('../ActionPage.vue'),
  RegisterPanelCard: () => import('@/access-card/RegisterPanelCard.vue'),
  WeekPage: () => import('@/week-view/WeekPage.vue'),
  LiveViewPage: () => import('@/live-view/LiveViewPage.vue'),
  SchedulerPage: () => import('@/scheduler/SchedulerPage.vue'),
  ScanPage: () => import('@/scan/ScanPage.vue'),
  BookPage: () => import('@/book/BookPage.vue'),
  ReservationFormPage: () => import('@/reservation-form/ReservationFormPage.vue'),
  OpenReservationPage: () => import('@/reservation-form/OpenReservationPage.vue'),
  ReservationSummaryPage: () => import('@/reservation-summary/ReservationSummaryPage.vue'),
  CardRuleSandbox: () => import('@/card-rules/CardRuleSandbox.vue'),

  SettingsArea: () => import('@/settings/SettingsArea.vue'),
  SettingsIndexPage: () => import('@/settings/menu/SettingsIndexPage.vue'),
  ProfileSettingsPage: () => import('@/settings/profile/ProfileSettingsPage.vue'),
  ThemeSettingsPage: () => import('@/settings/theme/ThemeSettingsPage.vue'),
  WorkingDaysPage: () => import('@/settings/working-days/WorkingDaysPage.vue'),
  PasswordSettingsPage: () => import('@/settings/password/PasswordSettingsPage.vue'),
  PermissionConsentPage: () => import('@/settings/preferences/PermissionConsentPage.vue'),
  CalendarAvailabilityPage: () => import('@/settings/preferences/CalendarAvailabilityPage.vue'),
  FreeTimePage: () => import('@/settings/preferences/FreeTimePage.vue'),
  WayfindingPage: () => import('@/settings/preferences/WayfindingPage.vue'),
  AboutPage: () => import('@/settings/AboutPage.vue'),
  DelegatesPage: () => import('@/settings/people/delegates/DelegatesPage.vue'),
  ContactsPage: () => import('@/settings/people/contacts/ContactsPage.vue'),
  ContactEditPage: () => import('@/settings/people/contacts/ContactEditPage.vue'),
  CollabGroupListPage: () => import('@/settings/people/groups/CollabGroupListPage.vue'),
  CollabGroupPage: () => import('@/settings/people/groups/CollabGroupPage.vue'),

  // From here to `DeveloperPage`, pages that `engineRoutes` repeats under each mount point, where
  // they take the place of the host page.
  HomePage: () => import('@/engine/auto-booking/home/HomePage.vue'),
  AutoBookResults: () => import('@/engine/auto-booking/plan/AutoBookResults.vue'),
  WorkPreferencePage: () => import('@/engine/preferences/WorkPreferencePage.vue'),
  LocationPreferencePage: () => import('@/engine/preferences/locations/LocationPreferencePage.vue'),
  DeveloperPage: () => import('@/engine/developer/DeveloperPage.vue'),
  // Goes into the router view named `chat`, while the host page stays in the default one.
  ChatWindow: () => import('@/engine/chat/ChatWindow.vue'),
}

/** The route guards of some of these pages. */
export const pageGuards = {
  // Unlike a page loader, a guard also calls what it has loaded and passes on the result, which is
  // what the router acts on. The code is fetched on the first visit, so that navigation waits for
  // it.
  enterScheduler: async () =>
    (await fetchCode(() => import('@/scheduler/enterScheduler'))).enterScheduler(),
  enterCardRules: async () =>
    (await fetchCode(() => import('@/card-rules/enterCardRules'))).enterCardRules(),
  enterPublicGroups: async () =>
    (await fetchCode(() => import('@/settings/people/enterPublicGroups'))).enterPublicGroups(),
}
