import { useIntlStore } from '@/session/intlStore'

/** A text such as "All contacts (8)", without its number as long as that isn't known. */
export function countedText(key: string, count: number | '' = '') {
  return useIntlStore()
    .t(key, { count })
    .replace(/\s*\(\s*\)/, '')
}
