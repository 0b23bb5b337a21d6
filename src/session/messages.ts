import type { IntlMessageFormat } from 'intl-messageformat'
import { shallowRef } from 'vue'
import { fetchCode } from '@/core/fetchCode'

/** Texts by their whole key, such as "common.close". */
export type Texts = Record<string, string>

// Only plurals, choices and formats within a text need the library, and no text of the sign-in pages has them.
const library = shallowRef<typeof IntlMessageFormat>()
const compiled = new Map<string, IntlMessageFormat>()

const placeholder = /\{\s*([^{},\s]+)\s*\}/g
const needsLibrary = /\{[^{}]*,|'[{}]/

export async function loadMessageLibrary() {
  library.value ??= (await fetchCode(() => import('intl-messageformat'))).IntlMessageFormat
}

export function needMessageLibrary(texts: Texts) {
  return !library.value && Object.values(texts).some((text) => needsLibrary.test(text))
}

/** Fills an ICU message. Tags are left as they are: the server's texts may hold HTML. */
export function formatMessage(text: string, locale: string, values: Record<string, unknown> = {}) {
  if (!needsLibrary.test(text)) {
    return text
      .replaceAll("''", "'")
      .replace(placeholder, (whole, name) => (name in values ? String(values[name] ?? '') : whole))
  }
  if (!library.value) return ''
  const key = `${locale} ${text}`
  try {
    let message = compiled.get(key)
    if (!message) {
      message = new library.value(text, locale, undefined, { ignoreTag: true })
      compiled.set(key, message)
    }
    return String(message.format(values))
  } catch (error) {
    console.error(error)
    return text
  }
}

/** Nested texts as one record of whole keys. */
export function flattenTexts(texts: object, prefix = '', flat: Texts = {}): Texts {
  for (const [name, value] of Object.entries(texts)) {
    const key = prefix + name
    if (value && typeof value === 'object') flattenTexts(value, `${key}.`, flat)
    else if (value != null) flat[key] = String(value)
    else {
      console.error('Failing translation, fallback to key', key)
      flat[key] = key
    }
  }
  return flat
}
