/*
 * Searches the titles and labels of the settings pages, ignoring letter case, and returns the
 * pages found in menu order. For a text that isn't empty, `buildMenu` puts the menu together from
 * translations, feature flags and organisation settings, and the search then narrows the labels of
 * its entries. Nothing is kept between two searches, but the flags and settings have to be loaded
 * beforehand to show in the result.
 */
import { defineStore } from 'pinia'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'
import { useSettingsStore } from '@/organisation/settingsStore'

export interface MenuEntry {
  title: string
  route: string
  /** Labels on that page. */
  childrens: string[]
}

/** Finds settings pages by their titles and labels. */
export const useMenuSearchStore = defineStore('menu-search', () => {
  /** A page whose title matches keeps all its labels; other pages keep only the matching ones. */
  function getSearchedMenuData(text: string): MenuEntry[] {
    // Without this, an empty text would return the whole menu, since every string includes the
    // empty one.
    if (!text) return []
    // The text isn't trimmed, so a space at its end has to occur in the label too.
    const holdsText = (label: string) => label.toLowerCase().includes(text.toLowerCase())
    // Rebuilt each time, since the language, flags and settings may have changed.
    return buildMenu().flatMap((entry) => {
      // `flatMap` takes a bare entry as one result and an empty array as none, so one pass both
      // filters and narrows.
      if (holdsText(entry.title)) return entry
      const childrens = entry.childrens.filter(holdsText)
      return childrens.length ? { ...entry, childrens } : []
    })
  }

  return { getSearchedMenuData }
})

function buildMenu(): MenuEntry[] {
  const { t } = useIntlStore()
  const { findMeOptionIsEnabled, hasCalendarConsents, ssoAuthenticationOnly } = useSettingsStore()
  const { isAutoCheckInEnabled } = useFeatureFlagsStore()

  // Labels come in as translation keys and leave translated, so a search compares with what the
  // user reads on the page.
  const page = (title: string, route: string, labels: string[] = []): MenuEntry => ({
    title: t(title),
    route: `authenticated.settings.${route}`,
    childrens: labels.map((label) => t(label)),
  })

  // Both labels depend on an option. With neither on, the list is empty and the page is left out
  // of the menu below.
  const permissions = [
    ...(findMeOptionIsEnabled ? ['mobile.permission-and-consent.allow-colleagues-to-find-me'] : []),
    ...(isAutoCheckInEnabled ? ['mobile.auto-check-in.permission.label'] : []),
  ]
  const calendar = ['mobile.exchange.availability', 'mobile.exchange.allow-calendar-access']
  const menu = [
    page('mobile.profile.profile', 'profile', [
      'mobile.profile.username-label',
      'mobile.profile.fullname-label',
      'mobile.profile.email-label',
      'mobile.profile.mobile-label',
      'mobile.profile.language-label',
      'mobile.profile.timezone',
      'mobile.profile.force-timezone-selector',
    ]),
    // These two labels aren't translated.
    { ...page('mobile.settings.theme', 'theme'), childrens: ['Dark', 'Light'] },
    page('mobile.settings.collab-groups', 'groups', ['mobile.collab-groups.create-new']),
    page('mobile.settings.contacts', 'contacts', ['mobile.contacts.create-new']),
    page('mobile.settings.working-days', 'working-days', [
      'mobile.settings.working-days',
      'mobile.working-day.start-of-day',
      'mobile.working-day.end-of-day',
      'mobile.working-day.first-week-day',
      'mobile.working-day.timezone',
      'mobile.working-day.work-location',
      'mobile.working-day.resolution-time',
    ]),
    page('mobile.settings.password', 'password', [
      'mobile.password.new',
      'mobile.password.confirm',
    ]),
    page('mobile.settings.free-time', 'free-time', ['mobile.free-time.show-free-time']),
    page('mobile.settings.wayfinding', 'wayfinding', [
      'mobile.wayfinding.directions-between-reservations',
    ]),
    page('mobile.page-title.about', 'about'),
    page('mobile.page-title.delegates', 'delegates'),
    ...(hasCalendarConsents ? [page('mobile.settings.exchange', 'exchange', calendar)] : []),
    ...(permissions.length
      ? [page('mobile.settings.permission-and-consent', 'permission-and-consent', permissions)]
      : []),
  ]
  // Entries hold translated titles by now, so the page is recognised by translating its key in the
  // same way. This key has to stay the one that the password entry uses above.
  const password = t('mobile.settings.password')
  return menu.filter(({ title }) => !ssoAuthenticationOnly || title !== password)
}
