import { COOKIE_DURATION } from '@/core/codes'
import { useIntlStore } from '@/session/intlStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useSettingsStore } from './settingsStore'

/**
 * Saves the language for the translations and the login. The caller must then save the user
 * settings, which hold it too, and reinitialise the application. False if it is unchanged.
 */
export async function saveLanguage(language: string) {
  if (language === useSettingsStore().language) return false
  const { SHORT, LONG } = COOKIE_DURATION
  await useIntlStore().updateLanguage(language, useAuthkitStore().isWeb ? SHORT : LONG)
  return true
}
