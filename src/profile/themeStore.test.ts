/*
 * Checks which theme is applied at start-up and what it leaves on the page and in the preferences.
 * `start` signs in to the demo, serves a chosen look and initialises the store; the tests then
 * read the custom properties on the root element. They also cover trying on themes, a change of
 * user and readable danger colours.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { HIDDEN_THEME_ID } from '@/core/codes'
import type { LookAndFeel } from '@/core/records/lookAndFeel'
import { serve, serveDemo } from '@/core/testing'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useThemeStore } from './themeStore'
import { useUserProfileStore } from './userProfileStore'

const root = document.documentElement

// The root element is shared by all tests here, so colours left by one would show up in the next.
afterEach(() => root.removeAttribute('style'))

function theme(id: string, primarybackgroundcolor: string, enabled = true) {
  return {
    id,
    name: id,
    enabled,
    colors: { primarybackgroundcolor, primarybuttoncolor: '#1A73E8' },
  }
}

async function start(lookAndFeel: LookAndFeel, chosen?: string) {
  await serveDemo()
  await signInToDemo()
  serve('GetLookAndFeel', lookAndFeel)
  // The choice must be stored before `initTheme` runs, since that is where it is weighed against
  // the recommendation.
  if (chosen) await useUserProfileStore().profile.setKey('mTh', chosen)
  const store = useThemeStore()
  await store.initTheme()
  // The choice is saved in the background.
  await useUserProfileStore().profile.saveUserProfile()
  return store
}

const themes = [theme('day', '#FFFFFF'), theme('off', '#000000', false), theme('night', '#101010')]

// A disabled recommendation gives way to the first enabled theme, and a chosen theme that no
// longer exists gives way to the recommended one.
test.each([
  ['night', undefined, 'night'],
  ['off', undefined, 'day'],
  ['', 'night', 'night'],
  ['night', 'gone', 'night'],
])('recommended %j, chosen %j: %s', async (recommendedthemeid, chosen, expected) => {
  const store = await start({ themes, recommendedthemeid }, chosen)
  expect(store.currentTheme?.id).toBe(expected)
  // The resulting theme is also written back, so the unknown "gone" is replaced by "night".
  expect(useUserProfileStore().profile.getValue('mTh')).toBe(expected)
})

test('a theme colours the page, and one that is tried on can be put back', async () => {
  const colours = { ...theme('', '#FFFFFF').colors, highlightcolor: '#FF0000' }
  const colourful = { id: 'colourful', name: 'Colourful', enabled: true, colors: colours }
  const store = await start({ themes: [...themes, colourful], recommendedthemeid: 'day' })
  // The button colour with the alpha 4D added: 77/255, about 30% opaque.
  expect(root.style.getPropertyValue('--inputinactive')).toBe('#1A73E84D')
  expect(store.isCurrentThemePrimaryBackgroundColorLight).toBe(true)

  await store.setThemeById('colourful')
  expect(root.style.getPropertyValue('--highlightcolor')).toBe('#FF0000')
  await store.setThemeById('night')
  // "night" has no highlight colour, so the one set by "colourful" has to be removed, not just
  // left in place.
  expect(root.style.getPropertyValue('--highlightcolor')).toBe('')
  expect(root.style.colorScheme).toBe('dark')
  expect(store.isCurrentThemePrimaryBackgroundColorLight).toBe(false)
  // Trying on a theme changes the page but not the current theme.
  expect(store.currentTheme?.id).toBe('day')
  await store.setThemeById('off')
  // "off" is disabled, so the call has no effect and the background of "night" remains.
  expect(root.style.getPropertyValue('--primarybackgroundcolor')).toBe('#101010')
  await store.setThemeById('day')
  expect(root.style.colorScheme).toBe('light')
})

test('without an offered theme the page keeps its own colours', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  // The theme is enabled, but its reserved id keeps it from being offered.
  const store = await start({ themes: [theme(HIDDEN_THEME_ID, '#000000')] })
  expect(store.currentTheme).toBeNull()
  expect(root.style.length).toBe(0)
  expect(log).toHaveBeenCalled()
})

test('another organisation brings its own look', async () => {
  const store = await start({ themes, recommendedthemeid: 'night', customlogourl: '/first.png' })
  await signInToDemo('employee', 'sso')
  // The old logo and colours must go with the change of user, before `initTheme` brings new ones.
  expect(store.getCustomLogoUrl()).toBeUndefined()
  expect(root.style.getPropertyValue('--primarybackgroundcolor')).toBe('')
  serve('GetLookAndFeel', { themes: [theme('other', '#EEEEEE')], customlogourl: '/second.png' })
  await store.initTheme()
  expect(store.currentTheme?.id).toBe('other')
  expect(store.getCustomLogoUrl()).toBe('/second.png')
})

// Only in the second row does the danger text vanish, white on a white page, so `--danger` turns
// to the button's colour there.
test.each([
  ['#FFFFFF', '#B42318', '#FFFFFF', ''],
  ['#FFFFFF', '#FFFFFF', '#B42318', 'var(--dangerbuttoncolor)'],
  ['#101010', '#FF9488', '#101010', ''],
])('on %s, danger in %s on %s stays readable', async (page, text, button, danger) => {
  const warning = theme('warning', page)
  const colors = { ...warning.colors, dangerbuttontextcolor: text, dangerbuttoncolor: button }
  await start({ themes: [{ ...warning, colors }] })
  expect(root.style.getPropertyValue('--danger')).toBe(danger)
})
