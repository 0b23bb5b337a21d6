/**
 * Makes the server's markup safe to show with `v-html`: it repeats what people have typed. Links
 * stay when they lead to another site or, by the application's own scheme, to an action.
 */
export async function trustedHtml(html: string) {
  const { default: purifier } = await import('dompurify')
  return purifier.sanitize(html, {
    ALLOWED_URI_REGEXP: /^(?:fennoro|https):/i,
    // They would reach beyond the place where the markup is shown.
    FORBID_TAGS: ['style', 'form'],
  })
}
