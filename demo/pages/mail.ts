/*
 * Builds a page from an organisation's stored mails, escaping each text before it joins the markup
 * that htmlPage inserts unchanged.
 */
import type { OpenEndpoints } from '../endpoint'
import type { Organisations } from '../session/signIn'
import { escapeHtml, htmlPage } from './htmlPage'

/** The page that lists the latest sent mails. */
export function mailPage(organisations: Organisations): OpenEndpoints {
  return {
    'GET demo/mail': ({ url }) => {
      // Falls back to the demo organisation. toReversed makes a copy, so the stored list keeps its
      // order while the page starts from its end.
      const mails = organisations.find(url.searchParams.get('of') ?? 'demo').mails.toReversed()
      const items = mails.slice(0, 50).map(({ to, subject, text, links = [] }) => {
        const anchors = links.map(
          ({ label, route }) =>
            `<a href="/apps/mobile/#${escapeHtml(route)}">${escapeHtml(label)}</a>`,
        )
        return `<h2>${escapeHtml(subject)}</h2><p>To ${escapeHtml(to)}<p>${escapeHtml(text)}<p>${anchors.join(' · ')}`
      })
      return htmlPage('Mail', items.join('') || '<p>Nothing was sent yet.</p>')
    },
  }
}
