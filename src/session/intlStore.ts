import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { calendarStrings } from './calendarStrings'
import {
  flattenTexts,
  formatMessage,
  loadMessageLibrary,
  needMessageLibrary,
  type Texts,
} from './messages'
import {
  locationCardStrings as cardStrings,
  reservationSummaryStrings as summaryStrings,
} from './textSets'

/** The texts on screen, looked up by key in the current language. */
export const useIntlStore = defineStore('intl', () => {
  const locales = shallowRef(['en-US'])
  const primaryLocale = computed(() => locales.value[0])
  const texts = shallowRef<Record<string, Texts>>({})

  /** The text of a key, with its named parameters filled in. */
  function t(key: string, values?: Record<string, unknown>): string {
    const { [primaryLocale.value]: current, ...others } = texts.value
    const text = current?.[key] ?? Object.values(others).find((set) => key in set)?.[key]
    if (text !== undefined) return formatMessage(text, primaryLocale.value, values)
    return `Missing translation "${key}" for locale "${locales.value.join()}"`
  }

  /** Adds nested texts, or texts by their whole keys. */
  function addTranslations(added: object, locale = primaryLocale.value) {
    const flat = flattenTexts(added)
    texts.value = { ...texts.value, [locale]: { ...texts.value[locale], ...flat } }
    if (needMessageLibrary(flat)) void loadMessageLibrary()
  }

  const locationCardStrings = computed(() => cardStrings(t))
  const strings = computed(() => ({ ...calendarStrings(t), ...locationCardStrings.value }))
  const reservationSummaryStrings = computed(() => summaryStrings(t))

  /** The texts of a location's card with those that name the location filled in. */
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
    t,
    addTranslations,
    strings,
    locationCardStrings,
    stringsForLocation,
    reservationSummaryStrings,
  }
})
