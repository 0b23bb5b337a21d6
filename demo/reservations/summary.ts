import { ATTENDEE_TYPE } from '@/core/codes'
import { toIso } from '../dates'
import type { Organisation } from '../organisation'
import type { Person } from '../people/people'
import { escapeHtml } from '../places/floorPlans'
import { SERVICE, services } from '../settings/services'
import { toClock } from '../zones'
import type { Occurrence } from './book'
import { describeRecurrence, formatDay, isSeries } from './recurrence'
import { attendeesOfType } from './rights'

const serviceImages: Record<number, string> = {
  [SERVICE.videoCall]: 'res-details-vc.png',
  [SERVICE.catering]: 'res-details-coffee.png',
  [SERVICE.equipment]: 'res-details-av.png',
  [SERVICE.layout]: 'res-details-room-layout.png',
}

/** An occurrence in words, in the HTML that mails have, too. */
export function summaryHtml(occurrence: Occurrence, organisation: Organisation, person: Person) {
  const { details, reservation, start, end } = occurrence
  const { people, places, book } = organisation
  const clock = (instant: number) => toIso(toClock(instant, person.zone)).slice(11, 16)
  const hosts = attendeesOfType(details, ATTENDEE_TYPE.HOST).flatMap(
    (id) => people.get(id)?.name ?? [],
  )
  const [hold] = book.holdsOf(occurrence)
  const { recurrence } = reservation
  const rows = [
    row(
      'res-details-clock.png',
      `${formatDay(toClock(start, person.zone))}, ${clock(start)} – ${clock(end)}`,
    ),
    isSeries(recurrence) && row('', describeRecurrence(recurrence)),
    hold && hold.from < start && row('res-details-prep16.png', `Prepared from ${clock(hold.from)}`),
    hold && hold.to > end && row('res-details-clean16.png', `Cleaned up until ${clock(hold.to)}`),
    ...places
      .some(details.locations)
      .map((at) => row('res-details-location.png', places.describe(at))),
    row('res-details-attendee.png', hosts.join(', ')),
    ...services
      .filter(({ id }) => details.services.includes(id))
      .map(({ servicetype, name }) => row(serviceImages[servicetype] ?? '', name)),
    occurrence.checkedinby > 0 && row('res-details-checkin.png', 'Checked in'),
    details.notes && row('', details.notes),
  ]
  return `<span class="vx3-template"><h3>${escapeHtml(details.subject || 'Reservation')}</h3><table>${rows.filter(Boolean).join('')}</table></span>`
}

function row(image: string, text: string) {
  const picture = image && `<img src="${image}" alt="">`
  return `<tr><td>${picture}</td><td class="largeText">${escapeHtml(text).replaceAll('\n', '<br>')}</td></tr>`
}
