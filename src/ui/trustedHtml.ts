import { fetchCode } from '@/core/fetchCode'

/**
 * Allowed URLs: web, mail, phone and app links, and relative image paths. Paths that begin with two
 * slashes are refused, since they name another host.
 */
const ADDRESSES =
  /^(?:(?:https?|mailto|tel|fennoro):|(?![\\/]{2})[^:]+\.(?:gif|png|jpe?g|svg)\b[^:]*$)/i

/** Sanitises the server's HTML for `v-html`, since it contains user input. */
export async function trustedHtml(html: string) {
  const { default: purifier } = await fetchCode(() => import('dompurify'))
  return purifier.sanitize(html, {
    ALLOWED_URI_REGEXP: ADDRESSES,
    // DOMPurify applies the pattern to every attribute that isn't listed as URI-safe.
    ADD_URI_SAFE_ATTR: ['colspan', 'rowspan', 'span', 'width', 'height', 'align', 'start', 'lang'],
    // These could affect the rest of the page, or contain other kinds of link.
    FORBID_TAGS: ['style', 'form', 'svg', 'math'],
    FORBID_ATTR: ['style'],
  })
}
