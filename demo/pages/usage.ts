/*
 * Takes in tracked sessions and lists the latest ones on a page. Each session is kept in memory
 * for that page, and its events are also added to the visits of the organisation that its token
 * finds, which the report of visited pages shows.
 */
import type { Fields, OpenEndpoints } from '../endpoint'
import { escapeHtml, htmlPage } from './htmlPage'
import { countOne } from './reports'
import type { Organisations } from '../session/signIn'

/** Receives the clients' usage tracking data, and shows it on a page. */
export function usageEndpoints(organisations: Organisations): OpenEndpoints {
  // Newest first, through unshift, and shared by all organisations.
  const arrived: Fields[] = []

  function describe(session: Fields) {
    // The text tt joins a token and a person's id with a hyphen: abc-12 gives abc and 12.
    const [token = '', person] = session.text('tt').split('-')
    const who = organisations.find(token).people.get(Number(person))?.name ?? 'Somebody'
    const events = session.records('events').map((event) => {
      // These eight characters of an ISO time are its hh:mm:ss part.
      const time = event.text('t').slice(11, 19)
      return `<li>${escapeHtml(`${time} ${event.text('r')}`)}`
    })
    const [begin, end] = ['st', 'lt'].map((name) => session.text(name).slice(0, 19))
    const facts = [`${begin} to ${end} UTC`, session.text('pf'), session.text('sz')]
    return `<h2>${escapeHtml(who)}</h2><p>${escapeHtml(facts.join(' · '))}<ol>${events.join('')}</ol>`
  }

  return {
    'demo/usage': ({ body }) => {
      for (const session of body.records('sessions')) {
        const [token = ''] = session.text('tt').split('-')
        const { visits } = organisations.find(token)
        for (const event of session.records('events')) countOne(visits, event.text('r'))
        arrived.unshift(session)
      }
      return {}
    },
    'GET demo/usage': () => {
      const sessions = arrived.slice(0, 50).map(describe)
      const none = '<p>Nothing has arrived yet. A visit is sent when the next one begins.</p>'
      return htmlPage('Usage', sessions.join('') || none)
    },
  }
}
