import { defineStore } from 'pinia'
import { computed, shallowRef, watchEffect } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import type { CookieDuration } from '@/core/codes'
import { setDateFormatLocale } from '@/core/dates/formatTime'
import {
  getAllLanguages,
  getLanguagePack,
  getLanguagePackNoAuth,
  saveUserLanguage,
} from '@/core/endpoints/languages'
import { host } from '@/core/host'
import type { Language } from '@/core/records/languagePack'
import { isAnswerLost } from '@/core/server/transport'
import { calendarStrings } from './calendarStrings'
import { flattenTexts, formatMessage, type Texts } from './messages'
import { fetchOwnTexts } from './ownTexts'
import {
  locationCardStrings as cardStrings,
  reservationSummaryStrings as summaryStrings,
} from './textSets'

/** The languages offered until the server's list has loaded. */
const systemLanguages = ['en-us', 'de', 'es', 'fr', 'fr-ca', 'pt']
/** The languages whose `login.json` is directly in `translations/`, not in a subfolder. */
const defaultLanguages = ['en', 'en-us']

/** The texts on screen, looked up by key in the current language. */
export const useIntlStore = defineStore('intl', () => {
  const locales = shallowRef(['en-US'])
  const primaryLocale = computed(() => locales.value[0])
  const isDefault = computed(() => defaultLanguages.includes(primaryLocale.value.toLowerCase()))
  const texts = shallowRef<Record<string, Texts>>({})
  const allLanguages = shallowRef<Language[] | null>(null)
  const supportedLanguages = computed(
    () =>
      allLanguages.value?.filter(({ enabled }) => enabled).map(({ languageid }) => languageid) ??
      systemLanguages,
  )
  /** Texts shipped with the client, used where the server has none. */
  const ownTexts = shallowRef<Texts>({})
  /** The language that the user has chosen on the sign-in pages. */
  let wish: string | undefined
  /** Counts login language changes, so that a late response to an earlier one is ignored. */
  let choice = 0
  /** Incremented on logout and language change, so that responses to older requests are ignored. */
  let session = 0

  watchEffect(() => {
    document.documentElement.lang = primaryLocale.value
    document.documentElement.dir = isRightToLeft(primaryLocale.value) ? 'rtl' : 'ltr'
  })

  /** The text of a key, with its named parameters filled in. */
  function t(key: string, values?: Record<string, unknown>): string {
    const text =
      texts.value[primaryLocale.value]?.[key] ??
      ownTexts.value[key] ??
      Object.values(texts.value).find((set) => key in set)?.[key]
    if (text !== undefined) return formatMessage(text, primaryLocale.value, values)
    return `Missing translation "${key}" for locale "${locales.value.join()}"`
  }

  /** Adds nested texts, or texts by their whole keys. */
  function addTranslations(added: object, locale = primaryLocale.value) {
    const flat = flattenTexts(added)
    texts.value = { ...texts.value, [locale]: { ...texts.value[locale], ...flat } }
  }

  function setLocale(locale: string) {
    locales.value = [locale]
    // Plain "en" would put the month first for everybody, so prefer the browser's English variant.
    const own = navigator.language
    setDateFormatLocale(locale === 'en' && own.startsWith('en-') ? own : locale)
  }

  /** The language itself when it is offered, else the browser's, else English. */
  function getLocale(language?: string) {
    const offered = [...defaultLanguages, ...supportedLanguages.value]
    if (language && offered.includes(language)) return language
    const own = navigator.language
    return supportedLanguages.value.includes(own) ? own : 'en'
  }

  /** Sets the locale, unless a user is signed in: their own language takes precedence. */
  function initLocale(language?: string) {
    if (!host().authkit().language) setLocale(getLocale(language))
  }

  /** The texts of the sign-in pages, as long as the organisation is not known. */
  async function loadDefaultLoginTranslations(language?: string) {
    const mine = ++choice
    wish = language ?? wish
    const chosen = getLocale(language ?? primaryLocale.value)
    const folder = defaultLanguages.includes(chosen) ? '' : `${chosen}/`
    const added = await fetchOnce(`translations/${folder}login.json`)
    if (mine !== choice) return
    initLocale(chosen)
    addTranslations(added)
  }

  /**
   * The texts that the organisation gives its sign-in pages. If it has none in the language that the
   * user has chosen, the server answers in another one; then the client's own are shown.
   */
  async function loadDbLoginTranslations(language?: string) {
    const mine = ++choice
    wish = language ?? wish
    const dbtoken = host().authkit().dbtoken ?? ''
    const answer = await getLanguagePackNoAuth(wish ?? primaryLocale.value, dbtoken)
    if (mine !== choice) return
    const { languageid, ...added } = answer ?? {}
    const given = languageid ? String(languageid) : getLocale(wish)
    const hasTexts = Object.keys(flattenTexts(added)).length > 0
    if (wish && !(hasTexts && isSameLanguage(given, wish))) {
      await loadDefaultLoginTranslations(wish)
      return
    }
    setLocale(wish ?? given)
    addTranslations(added)
  }

  async function loadOwnTexts(language: string) {
    const mine = session
    try {
      const own = await fetchOwnTexts(language)
      if (mine === session) ownTexts.value = own
    } catch (error) {
      console.error('The client’s own texts did not arrive', error)
    }
  }

  /** Asks once more for a lost answer. Rejects only if every pack fails to load. */
  async function readPacks(language: string, packNames: readonly string[]) {
    let languageid: string | undefined
    const packs: Record<string, unknown> = {}
    const loads = packNames.map(async (name) => {
      try {
        const read = () => getLanguagePack(language, name)
        const pack = await read().catch((failure) => {
          // After a time-out, the start-up has waited long enough.
          if (!isAnswerLost(failure) || failure.name === 'TimeoutError') throw failure
          return read()
        })
        packs[name] = pack[name] ?? {}
        languageid = pack.languageid ?? languageid
      } catch (error) {
        console.error(`The texts “${name}” did not arrive`, error)
      }
    })
    await Promise.all(loads)
    if (!Object.keys(packs).length) throw new Error('No texts arrived')
    // Accept `languageid` even if it isn't listed: the language list may still be loading.
    return { locale: languageid ?? getLocale(), packs }
  }

  /** The texts of the signed-in person's language. */
  async function loadAuthenticatedTranslations(
    language = primaryLocale.value,
    packNames: readonly string[] = ['common', 'culture', 'login'],
  ) {
    const mine = session
    const [{ locale, packs }] = await Promise.all([
      readPacks(language, packNames),
      // Prefetch: the server usually answers in the requested language.
      loadOwnTexts(language),
    ])
    if (mine !== session) return
    await loadOwnTexts(locale)
    if (mine !== session) return
    // Ignore login texts that are still loading: they are in another language.
    choice++
    setLocale(locale)
    addTranslations(toDatePatterns(flattenTexts(packs)))
  }

  /** Loads more packs without a re-render, so use it only for texts that aren't on screen yet. */
  async function loadLaterTranslations(
    language = primaryLocale.value,
    packNames: readonly string[],
  ) {
    const mine = session
    const { locale, packs } = await readPacks(language, packNames)
    if (mine !== session) return
    texts.value[locale] = Object.assign(texts.value[locale] ?? {}, flattenTexts(packs))
  }

  onCacheReset('intl', () => {
    session++
    // The sign-in pages have their own languages.
    allLanguages.value = null
    const { token, userid } = host().authkit()
    if (token || userid) return
    // Reset the language: the next user may not understand the previous user's.
    choice++
    wish = undefined
    setLocale(getLocale())
  })

  async function loadLanguages() {
    const mine = session
    const languages = await getAllLanguages()
    if (mine === session) allLanguages.value = languages
    return languages
  }

  /** Saves the person's language. Its texts come with the next start-up loads. */
  async function updateLanguage(language: string, cookieduration: CookieDuration) {
    if (language !== primaryLocale.value) await saveUserLanguage(language, cookieduration)
    return language
  }

  const locationCardStrings = computed(() => cardStrings(t))
  const calendar = computed(() => calendarStrings(t))
  const strings = computed(() => ({ ...calendar.value, ...locationCardStrings.value }))
  const reservationSummaryStrings = computed(() => summaryStrings(t))

  /** The location card's texts, with the location's name filled in where they take one. */
  function stringsForLocation(name: string, set = locationCardStrings.value) {
    return {
      ...set,
      floorPlanForStr: set.floorPlanForStr(name),
      picOfLocationDetailsBelowStr: set.picOfLocationDetailsBelowStr(name),
    }
  }

  return {
    locales,
    primaryLocale,
    isDefault,
    allLanguages,
    supportedLanguages,
    t,
    addTranslations,
    getLocale,
    initLocale,
    loadDefaultLoginTranslations,
    loadDbLoginTranslations,
    loadAuthenticatedTranslations,
    loadLaterTranslations,
    loadLanguages,
    updateLanguage,
    calendarStrings: calendar,
    strings,
    locationCardStrings,
    stringsForLocation,
    reservationSummaryStrings,
  }
})

declare global {
  interface Window {
    /** The default login texts, prefetched by the start page; false if that failed. */
    loginTexts?: Promise<object | false>
  }
}

const fetched = new Map<string, Promise<object>>()

function fetchOnce(file: string) {
  const texts = fetched.get(file) ?? fetchTexts(file)
  fetched.set(file, texts)
  texts.catch(() => fetched.delete(file))
  return texts
}

async function fetchTexts(file: string): Promise<object> {
  const early = await takeEarlyTexts(file)
  if (early) return early
  const response = await fetch(file, { signal: AbortSignal.timeout(30_000) })
  if (!response.ok) throw new Error(`${file} did not arrive`)
  return response.json()
}

/** Returns the prefetched texts only once, so that a retry makes a fresh request. */
async function takeEarlyTexts(file: string) {
  const { loginTexts } = window
  if (file !== 'translations/login.json' || !loginTexts) return undefined
  delete window.loginTexts
  return loginTexts
}

/** Whether two locales, such as "en" and "en-US", have the same language. */
function isSameLanguage(one: string, other: string) {
  return one.split('-')[0].toLowerCase() === other.split('-')[0].toLowerCase()
}

function isRightToLeft(locale: string) {
  return /^(ar|dv|fa|he|ks|ku|ps|sd|ug|ur|yi)(-|$)/i.test(locale)
}

/** Converts the server's date pattern letters ("tt", "dddd", "ddd") to the formatter's. */
function toDatePatterns(texts: Texts): Texts {
  const prefix = 'culture.calendars.standard.patterns.'
  const patterns = ['t', 'T', 'G', 'g', 'F', 'D', 'rd']
    .map((name) => prefix + name)
    .filter((key) => key in texts)
    .map((key) => {
      const withTime =
        key.endsWith('D') || key.endsWith('rd') ? texts[key] : texts[key].replace('tt', 'a')
      return [key, withTime.replace('dddd', 'EEEE').replace('ddd', 'EEE')]
    })
  return Object.assign(texts, Object.fromEntries(patterns))
}
