/*
 * Renders an occurrence as an HTML table with its times, places, hosts and services, followed by
 * links for the actions that are possible at the moment. `summaryHtml` collects the rows, `row`
 * escapes and formats each plain text, and `links` chooses the actions by the time, the
 * occurrence's state and the reader's part in it. Displayed times are in the reader's zone, but
 * link targets use the reservation's.
 */
import { ATTENDEE_TYPE, RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { toIso } from '../dates'
import { escapeHtml } from '../pages/htmlPage'
import type { Organisation } from '../organisation'
import type { Person } from '../people/people'
import { SERVICE, services } from '../settings/services'
import { toClock } from '../zones'
import type { Occurrence } from './book'
import { describeRecurrence, formatDay, isSeries } from './recurrence'
import { attendeesOfType } from './rights'

/**
 * A service type that isn't listed gets a row without a picture.
 */
const serviceImages: Record<number, string> = {
  [SERVICE.videoCall]: 'res-details-vc.png',
  [SERVICE.catering]: 'res-details-coffee.png',
  [SERVICE.equipment]: 'res-details-av.png',
  [SERVICE.layout]: 'res-details-room-layout.png',
  [SERVICE.approval]: 'res-details-waiting.gif',
}

/** The category of meetings with guests from outside. */
const GUESTS = 2

/** The HTML summary of an occurrence, in the format that mails use too. */
export function summaryHtml(occurrence: Occurrence, organisation: Organisation, person: Person) {
  const { details, reservation, start, end } = occurrence
  const { people, places, book } = organisation
  // Cuts the hours and minutes out of the ISO text, the five characters after the date and the
  // "T", such as 09:30.
  const clock = (instant: number) => toIso(toClock(instant, person.zone)).slice(11, 16)
  const hosts = attendeesOfType(details, ATTENDEE_TYPE.HOST).flatMap((id) => people.get(id) ?? [])
  // The first hold stands for all of them. It can be longer than the meeting: if it begins at
  // 09:45 for a start at 10:00, the summary says "Prepared from 09:45". Without a hold, both of
  // these rows are left out.
  const [hold] = book.holdsOf(occurrence)
  const { recurrence } = reservation
  // Conditions that fail leave false, undefined or an empty string in this list, which
  // `filter(Boolean)` removes before joining. Entries written without `row` have to escape their
  // own text.
  const rows = [
    `<tr><td colspan="2"><h3>${escapeHtml(details.subject || 'Reservation')}</h3></td></tr>`,
    row(
      'res-details-clock.png',
      `${formatDay(toClock(start, person.zone))}, ${clock(start)}\u00a0–\u00a0${clock(end)}`,
    ),
    isSeries(recurrence) && row('', describeRecurrence(recurrence)),
    hold && hold.from < start && row('res-details-prep16.png', `Prepared from ${clock(hold.from)}`),
    hold && hold.to > end && row('res-details-clean16.png', `Cleaned up until ${clock(hold.to)}`),
    ...places
      .some(details.locations)
      .map((at) => row('res-details-location.png', places.describe(at))),
    row('res-details-attendee.png', hosts.map(({ name }) => name).join(', ')),
    hosts[0]?.numbers[0] && row('res-details-contact.png', hosts[0].numbers[0]),
    ...services
      .filter(({ id }) => details.services.includes(id))
      .map(({ servicetype, name }) => row(serviceImages[servicetype] ?? '', name)),
    details.categories.includes(GUESTS) &&
      row('res-details-hotel.png', 'Guests stay at the Quayside Hotel') +
        row('res-details-conn.png', 'Wi-Fi for guests: Harbour Guest'),
    occurrence.checkedinby > 0 && row('res-details-checkin.png', 'Checked in'),
    details.notes && row('', details.notes),
    `<tr><td></td><td>${links(occurrence, person, hosts[0]?.email)}</td></tr>`,
  ]
  const footer = `<tr class="smallText"><td width="30%">Time zone</td><td>${escapeHtml(person.zone)}</td></tr>`
  return `<span class="vx3-template"><table width="600">${rows.filter(Boolean).join('')}</table><table width="600">${footer}</table></span>`
}

/** The summary's action links, which use the application's URL scheme. */
function links(
  { details, reservation, date, ...occurrence }: Occurrence,
  person: Person,
  email = '',
) {
  const { attendees, services: ordered, approved, locations, reservationtype } = details
  const now = Date.now()
  // The end is exclusive: a meeting from 10:00 to 11:00 is on at 10:00 but no longer at 11:00.
  const isOn = occurrence.start <= now && now < occurrence.end
  const mine = attendees.find(({ userid }) => userid === person.id)
  const { OPEN, REQUIRES_ATTENDANCE_CONFIRMATION } = RESERVATION_TYPE_FLAGS
  // Uses `date` rather than `start`, so that the link still names the right slot of the series
  // after an occurrence has been moved.
  const target = `${reservation.id}/${toIso(toClock(date, reservation.zone))}`
  // The conditions may be numbers or objects, as only their truthiness counts; a flag that isn't
  // set gives 0. Checking in and ending exclude each other through `checkedinby`. Approval is only
  // offered if services were ordered.
  const offered: [isOffered: unknown, address: string, text: string][] = [
    [isOn && locations.length && !occurrence.checkedinby, `RC/${target}`, 'Check in'],
    [isOn && occurrence.checkedinby, `RE/${target}`, 'End now'],
    [!approved && ordered.length, `RA/${target}`, 'Approve'],
    [!mine && reservationtype & OPEN, `EN/${target}`, 'Join'],
    [
      isOn && mine && reservationtype & REQUIRES_ATTENDANCE_CONFIRMATION,
      `CA/${target}`,
      'Confirm that you are there',
    ],
    [
      attendees.length > 1,
      `UC/${attendees.map(({ userid }) => userid).join('/')}`,
      'Contact the attendees',
    ],
  ]
  const shown = offered.flatMap(([isOffered, address, text]) =>
    isOffered ? `<a href="fennoro://demo/${address}"><b>${text}</b></a>` : [],
  )
  if (email) shown.push(`<a href="mailto:${escapeHtml(email)}">Write to the host</a>`)
  return shown.join('<br>')
}

/**
 * Escaping has to come before the line breaks are inserted, or the `<br>` tags would be escaped as
 * well. Without an image the first cell stays empty, which keeps the text in the second column.
 */
function row(image: string, text: string) {
  const picture = image && `<img src="${image}" alt="">`
  return `<tr><td>${picture}</td><td class="largeText">${escapeHtml(text).replaceAll('\n', '<br>')}</td></tr>`
}
