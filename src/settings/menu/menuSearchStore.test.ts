/*
 * Runs the menu search in a signed-in demo session, with the client settings and feature flags
 * that a test picks. `load` puts those answers in place before the sign-in and then fills both
 * stores, so it has to be awaited before a search, which itself is synchronous.
 */
import { expect, test } from 'vitest'
import { serve, serveDemo } from '@/core/testing'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useMenuSearchStore } from './menuSearchStore'
import { useSettingsStore } from '@/organisation/settingsStore'

async function load(clientSettings: object, flags: object) {
  await serveDemo()
  serve('clientmobilesettings', { view: [clientSettings], rowcount: 1 })
  serve('getfeatureflags', flags)
  await signInToDemo()
  await Promise.all([useSettingsStore().initSettings(), useFeatureFlagsStore().load()])
}

const routesFor = (text: string) =>
  useMenuSearchStore()
    .getSearchedMenuData(text)
    .map(({ route }) => route.replace('authenticated.settings.', ''))

test('a page is found by its title with all its labels, or by some of them', async () => {
  await load({}, { 'FF-auto-checkin': 'enabled' })
  const { getSearchedMenuData } = useMenuSearchStore()
  expect(getSearchedMenuData('')).toEqual([])
  expect(getSearchedMenuData('light')).toEqual([
    { title: 'Theme', route: 'authenticated.settings.theme', childrens: ['Light'] },
  ])
  expect(getSearchedMenuData('THEME')[0].childrens).toEqual(['Dark', 'Light'])
  expect(routesFor('my calendar')).toEqual(['exchange'])
  // Both pages carry a time zone label, and results keep the order of the menu, where the profile
  // comes first.
  expect(routesFor('time zone')).toEqual(['profile', 'working-days'])
  expect(getSearchedMenuData('consent')).toMatchObject([
    { childrens: ['Allow colleagues to find me', 'Check in automatically'] },
  ])
})

test('pages that the organisation does without are not found', async () => {
  serve('usermobilesettings', { view: [{ exchangeallowavailability: '1' }] })
  // The consent page disappears when none of its labels is left: this option takes away the one
  // about colleagues, and the empty flags leave out the automatic check-in.
  await load({ alwaysusesso: 1, allowcolleaguestofindmeflagoption: '1' }, {})
  expect(routesFor('password')).toEqual([])
  expect(routesFor('consent')).toEqual([])
  expect(routesFor('my calendar')).toEqual([])
})
