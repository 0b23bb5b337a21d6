/*
 * Builds two pages for trying out the client's scanner without printed codes or a real panel. The
 * first looks up an organisation, gathers label and text pairs from its places and reservations,
 * and draws each pair as a QR code with a link. The second plays a room panel whose state lives in
 * the shared panel registry: it shows a registration code, then a confirmation code, and finally
 * the names of its places. It moves on only by reloading itself and reading the registry again.
 */
import { encodeQR } from 'qr'
import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { DAY, toIso } from '../dates'
import type { OpenEndpoints } from '../endpoint'
import { escapeHtml, htmlPage } from './htmlPage'
import type { Organisation } from '../organisation'
import type { Occurrence } from '../reservations/book'
import type { Panels } from '../session/panels'
import type { Organisations } from '../session/signIn'
import { toClock } from '../zones'

interface Code {
  label: string
  text: string
}

const style = `<style>
  body { max-width: 60rem; margin-block: 2rem }
  .codes { display: grid; grid-template-columns: repeat(auto-fill, minmax(14rem, 1fr)); gap: 2rem }
  figure { margin: 0 }
  svg { display: block; width: 100%; background: #fff; fill: #000 }
</style>`

/** Pages with sample QR codes for doors, desks and invitations. */
export function codePages(organisations: Organisations, panels: Panels): OpenEndpoints {
  return {
    'GET demo/codes': ({ url }) => {
      const organisation = organisations.find(url.searchParams.get('of') ?? 'demo')
      const own = `fennoro://${organisation.token}`
      const sections = {
        Places: placeCodes(organisation, own),
        'Reservations of the first person': reservationCodes(organisation, own),
        Others: [
          { label: 'This week', text: `${url.origin}/apps/mobile/#/week-view` },
          { label: 'Sign out: not followed', text: `${url.origin}/apps/mobile/#/logout` },
          { label: 'Of another organisation', text: 'fennoro://elsewhere/L/1' },
          { label: 'Not for this application', text: 'https://orvanta.example' },
        ],
      }
      const parts = Object.entries(sections).map(
        ([title, codes]) =>
          `<h2>${title}</h2><div class="codes">${codes.map(drawCode).join('')}</div>`,
      )
      const panel = '<p><a href="/demo/panel">A room panel that wants to be registered</a>'
      return htmlPage(
        'Codes to scan',
        `${style}<p>Each one also works as a link.${panel}${parts.join('')}`,
      )
    },

    /** Simulates a room panel, which shows QR codes until a phone has registered it. */
    'GET demo/panel': ({ url }) => {
      const id = url.searchParams.get('id')
      // The redirect puts the new id into the URL, so that later reloads ask for the same panel
      // and not for a fresh one.
      if (!id) return Response.redirect(`${url.href}?id=${crypto.randomUUID().slice(0, 8)}`)
      const panel = panels.get(id)
      // The panel's first nonce. A real panel generates a new one each time.
      const nonce = `nonce-${id}`
      const registration = { label: '1. Scan this one', text: `fennoro://PR/${id}/${nonce}` }
      // Unset while the registry has no such panel, in which case the registration code is drawn.
      // Both codes carry the same nonce across reloads because it derives from the id: panel
      // 1a2b3c4d has nonce-1a2b3c4d.
      const code = panel && {
        label: '2. Scan the code of a place, 3. scan this one',
        text: `fennoro://PC/${id}/${nonce}/${encodeURIComponent(panel.hmac)}`,
      }
      const places = panel?.isConfirmed && panel.organisation.places.some(panel.locations)
      const page = places
        ? htmlPage(
            'Room panel',
            `<p>Belongs to ${escapeHtml(places.map(({ name }) => name).join())}.`,
          )
        : htmlPage('Room panel', style + drawCode(code ?? registration))
      // Makes the browser reload every two seconds. Once the places are known the header is left
      // out, and the polling ends.
      if (!places) page.headers.set('refresh', '2')
      return page
    },
  }
}

function drawCode({ label, text }: Code) {
  const link = text.startsWith('fennoro:') ? `/apps/mobile/#${text}` : text
  const caption = `<a href="${escapeHtml(link)}">${escapeHtml(label)}</a>`
  return `<figure>${encodeQR(text, 'svg', { border: 4 })}<figcaption>${caption}</figcaption></figure>`
}

function placeCodes({ places }: Organisation, own: string): Code[] {
  // A name that no place has yields an empty array, which flatMap drops, so a missing place costs
  // its code and not the page.
  const named = ['Anchor Room', 'Lighthouse', '4.112', '4.120'].flatMap(
    (name) => places.list().find((place) => place.name === name) ?? [],
  )
  const [room] = named
  const building = places.buildings()[0]
  // The code for two places joins the first two ids found: 12 and 15 give /CR/12/15.
  return [
    ...named.map(({ id, name }) => ({ label: name, text: `${own}/L/${id}` })),
    {
      label: 'Two places',
      text: `${own}/CR/${named
        .map(({ id }) => id)
        .slice(0, 2)
        .join('/')}`,
    },
    { label: `Panel at ${room?.name}`, text: `${own}/P/panel-1/${room?.id}` },
    { label: `${building?.name}: nothing behind it`, text: `${own}/L/${building?.id}` },
  ]
}

function reservationCodes({ book }: Organisation, own: string): Code[] {
  const now = Date.now()
  // Looks 24 hours ahead for the person with id 1. The type is a set of bits, so the mask drops
  // whatever has the permanent flag, with or without others.
  const all = book
    .ofPeople([1], now, now + DAY)
    .filter(({ details }) => !(details.reservationtype & RESERVATION_TYPE_FLAGS.PERMANENT))
  const withPlace = all.filter(({ details }) => details.locations.length)
  // Gives an empty array when no occurrence fits, which the final `flat` removes, so that a quiet
  // day shows fewer codes.
  const code = (label: string, action: string, occurrence?: Occurrence) => {
    if (!occurrence) return []
    const { reservation, date, details } = occurrence
    // A reservation can have several occurrences, so the link carries the date beside the id. The
    // date goes through the reservation's zone first; the Z that toIso appends therefore marks a
    // wall-clock time and not an instant.
    const text = `${own}/${action}/${reservation.id}/${toIso(toClock(date, reservation.zone))}`
    return { label: `${label}: ${details.subject}`, text }
  }
  return [
    code('View', 'R', all[0]),
    code(
      'Check in',
      'RC',
      withPlace.find(({ checkedinby }) => !checkedinby),
    ),
    code('End or extend', 'RE', withPlace[0]),
    code('Confirm attendance', 'CA', all[0]),
    { label: 'A reservation that is gone', text: `${own}/R/0` },
  ].flat()
}
