import { fetchCode } from '@/core/fetchCode'

/**
 * Sites, mails, calls and the application's own actions; pictures also by where they lie on the server,
 * but not by an address that begins with two slashes, which names another one.
 */
const ADDRESSES =
  /^(?:(?:https?|mailto|tel|fennoro):|(?![\\/]{2})[^:]+\.(?:gif|png|jpe?g|svg)\b[^:]*$)/i

/** Makes the server's markup safe to show with `v-html`: it repeats what people have typed. */
export async function trustedHtml(html: string) {
  const { default: purifier } = await fetchCode(() => import('dompurify'))
  return purifier.sanitize(html, {
    ALLOWED_URI_REGEXP: ADDRESSES,
    // The pattern is applied to every attribute that isn't known to hold no address.
    ADD_URI_SAFE_ATTR: ['colspan', 'rowspan', 'span', 'width', 'height', 'align', 'start', 'lang'],
    // They would reach beyond the place where the markup is shown, or bring links of another kind.
    FORBID_TAGS: ['style', 'form', 'svg', 'math'],
    FORBID_ATTR: ['style'],
  })
}
