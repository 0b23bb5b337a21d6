/** A page for people to read or fill in. */
export function htmlPage(title: string, content: string) {
  // The title is escaped in both places, but the content goes in as markup, so callers must escape
  // the data inside it first.
  const page = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>
  :root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif }
  body { max-width: 30rem; margin: 15vh auto; padding: 0 1rem }
  h1 { font-size: 1.5rem; font-weight: 600 }
  h2 { margin-top: 2rem; font-size: 1.125rem; font-weight: 600 }
  button { display: grid; width: 100%; margin-bottom: .75rem; padding: .75rem 1rem; font: inherit; text-align: start; border: 1px solid color-mix(in srgb, currentColor 25%, transparent); border-radius: .5rem; background: none; cursor: pointer }
  button:hover { background: color-mix(in srgb, currentColor 6%, transparent) }
</style>
<h1>${escapeHtml(title)}</h1>
${content}
</html>`
  return new Response(page, { headers: { 'content-type': 'text/html; charset=utf-8' } })
}

export function escapeHtml(text: string) {
  // The ampersand must go first: replaced later, it would turn the &lt; made from a < into
  // &amp;lt;, which readers would see as text. Single quotes stay, so an attribute that holds the
  // result needs double quotes.
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
}
