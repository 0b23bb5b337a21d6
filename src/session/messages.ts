import { fillIcuMessage } from './icuMessage'

/** Texts by their whole key, such as "common.close". */
export type Texts = Record<string, string>

/** Fills an ICU message. Tags are left as they are: the server's texts may hold HTML. */
export function formatMessage(text: string, locale: string, values: Record<string, unknown> = {}) {
  if (!/[{}']/.test(text)) return text
  try {
    return fillIcuMessage(text, locale, values)
  } catch (error) {
    console.error(error)
    return text
  }
}

/** Flattens nested texts into one record with dotted keys. */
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
