import { defineStore } from 'pinia'

/** The texts on screen, looked up by key in the current language. */
export const useIntlStore = defineStore('intl', () => {
  function t(key: string, _values?: Record<string, unknown>): string {
    return key
  }

  return { t }
})
