/*
 * Picks another language from the menu while the server refuses to save it, and checks for one
 * toast and an unchanged setting.
 */
import { expect, test } from 'vitest'
import { serve, serveDemo, show } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useIntlStore } from '@/session/intlStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useToastStore } from '@/ui/toasts/toastStore'
import LanguageMenu from './LanguageMenu.vue'

test('a language that can’t be saved is told, and the old one stays', async () => {
  await serveDemo()
  serve('setuserlanguage', 503)
  const menu = await show(LanguageMenu)
  await signInToDemo()
  // A known start, so that the last line can tell that "Deutsch" didn't stick.
  useSettingsStore().setLanguage('en')
  await useIntlStore().loadLanguages()
  await menu.getByRole('button').first().click()
  await menu.getByRole('button', { name: 'Deutsch' }).click()
  // Waits for the failure to be handled before the language is compared.
  await expect.poll(() => useToastStore().toastsList.length).toBe(1)
  expect(useSettingsStore().language).toBe('en')
})
