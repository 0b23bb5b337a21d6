/*
 * Counts an organisation's reservations of today, or its page visits, and shows them as a table
 * with the largest count first. The posted token finds the session, whose organisation and zone
 * decide what is counted and when today begins. The id in the address picks the report.
 */
import { DAY, startOfDay } from '../dates'
import { loginRequired, type OpenEndpoints } from '../endpoint'
import { escapeHtml, htmlPage } from './htmlPage'
import { formatDay } from '../reservations/recurrence'
import type { Session, Sessions } from '../session/sessions'
import { toClock, toInstant } from '../zones'

/** The reports that the menu lists, by their ids. */
export const reports = [
  { id: 1, menu: 'Reservations by building' },
  { id: 2, menu: 'Reservations by host' },
  { id: 3, menu: 'Pages visited' },
]

export function reportPages(sessions: Sessions): OpenEndpoints {
  return {
    'report.aspx': ({ body, url }) => {
      const session = sessions.find(body.text('token'))
      if (!session) throw loginRequired()
      const report = reports.find(({ id }) => id === Number(url.searchParams.get('id')))
      // Spreading into an array first keeps the sorting away from the map, which for report 3 is
      // the organisation's own.
      const rows = [...countFor(report?.id, session)]
        .toSorted(([, a], [, b]) => b - a)
        .map(([name, count]) => `<tr><td>${escapeHtml(name)}<td align="right">${count}`)
      const day = formatDay(toClock(Date.now(), session.zone))
      const table = `<p>${day}<table width="100%">${rows.join('')}</table>`
      return htmlPage(report?.menu ?? 'There is no such report', table)
    },
  }
}

function countFor(report: number | undefined, { organisation, zone }: Session) {
  const { places, people, book, visits } = organisation
  // The usage endpoint adds to these counts as data arrives, so they aren't limited to today.
  if (report === 3) return visits
  const counts = new Map<string, number>()
  const today = startOfDay(toClock(Date.now(), zone))
  for (const { details } of book.between(toInstant(today, zone), toInstant(today + DAY, zone))) {
    // Only the first place counts: a reservation of three rooms adds 1, not 3.
    const [place] = places.some(details.locations)
    const building = place && places.buildingOf(place)
    const host = people.get(details.attendees[0]?.userid ?? 0)
    countOne(counts, (report === 2 ? host?.name : building?.name) ?? 'Elsewhere')
  }
  return counts
}

export function countOne(counts: Map<string, number>, name: string) {
  counts.set(name, (counts.get(name) ?? 0) + 1)
}
