import { COOKIE_DURATION } from '@/core/codes'
import { useIntlStore } from '@/session/intlStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useSettingsStore } from './settingsStore'

/**
 * Saves the language of texts and login. The person's settings hold it, too, and have to be saved
 * after it; then the application must start anew. False when it is the present one.
 */
export async function saveLanguage(language: string) {
  if (language === useSettingsStore().language) return false
  const { SHORT, LONG } = COOKIE_DURATION
  await useIntlStore().updateLanguage(language, useAuthkitStore().isWeb ? SHORT : LONG)
  return true
}
