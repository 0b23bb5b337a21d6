/*
 * Serves a page that shows the application in a phone-shaped frame, and the endpoint that gives
 * this phone something to check in to. The page's buttons post an action's name into the frame,
 * and messages that come back with a title are listed as notices. The frame then asks the endpoint
 * for a push, which names an occurrence and the position of its building. Asking can change the
 * book, because a desk is reserved if nothing is waiting.
 */
import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { HOUR, MINUTE, toIso } from '../dates'
import { notFound, type OpenEndpoints } from '../endpoint'
import { htmlPage } from '../pages/htmlPage'
import type { Organisation } from '../organisation'
import { RESOURCE } from '../places/placeFields'
import { CHECK_IN_LEAD } from '../reservations/occurrenceRecord'
import { Planner } from '../reservations/planner'
import type { Organisations } from '../session/signIn'

/**
 * Each `data-does` has to match an action in the frame's script. Notices are added as text, so
 * markup in them is shown literally.
 */
const content = `<style>
  body { display: grid; grid-template-columns: auto minmax(14rem, 22rem); gap: 0 2rem; justify-content: center; max-width: none; margin: 1.5rem auto }
  h1 { grid-column: 2; margin: 0; align-self: end }
  iframe { grid-row: 1 / 3; width: 390px; height: min(844px, 100vh - 3rem); border: 8px solid #46525f; border-radius: 2rem }
  li { margin-block: .75rem }
  li b { display: block }
  @media (max-width: 46rem) { body { display: block } }
</style>
<iframe src="/apps/mobile/phone.html" title="Phone"></iframe>
<div>
  <p>The application as in its phone app. Sign in, agree to automatic check-in, and arrive.</p>
  <button data-does="arrive"><b>Arrive</b>At your next reserved place, or at a desk reserved for now</button>
  <button data-does="remind"><b>Press a notice</b>As the server sends it before a reservation</button>
  <button data-does="reset"><b>New phone</b>Forgets everybody and all permissions</button>
  <h2>Notices</h2>
  <ul role="log"></ul>
</div>
<script>
  const log = document.querySelector('ul')
  function notify(title, body) {
    const item = document.createElement('li')
    const name = document.createElement('b')
    name.textContent = title
    item.append(name, body)
    log.prepend(item)
  }
  addEventListener('message', ({ data, origin }) => {
    if (origin === location.origin && data.title) notify(data.title, data.body)
  })
  for (const button of document.querySelectorAll('button')) {
    button.onclick = () => {
      document.querySelector('iframe').contentWindow.postMessage({ does: button.dataset.does }, location.origin)
    }
  }
</script>`

/** The page with the simulated phone, and the endpoint that supplies its pushes. */
export function phonePages(organisations: Organisations): OpenEndpoints {
  return {
    'GET demo/phone': () => htmlPage('Phone', content),

    'GET demo/phone/push': ({ url }) => {
      const aud = url.searchParams.get('aud') ?? ''
      // `1:42` gives database 1 and user 42. An empty `aud` gives no user, which ends in the error
      // below.
      const [database, user] = aud.split(':').map(Number)
      const organisation = organisations.find(database === 2 ? 'sso' : 'demo')
      const occurrence = user && findArrival(organisation, user)
      if (!occurrence) throw notFound('No desk is free.')
      const { places } = organisation
      const [place] = places.some(occurrence.details.locations)
      // Without a place or an address both values are undefined, and JSON leaves them out of the
      // position.
      const { lat, lng } = (place && places.buildingOf(place)?.address) ?? {}
      const { reservation, date } = occurrence
      return {
        push: { aud, reservationid: reservation.id, occurrencedate: toIso(date) },
        position: { latitude: lat, longitude: lng },
      }
    },
  }
}

/** An occurrence that the user can check in to now. If there is none, books a desk for them. */
function findArrival(organisation: Organisation, user: number) {
  const { book, places, people } = organisation
  // Stops unknown users before a desk is booked for them.
  if (!people.has(user)) return undefined
  // Rounded down to the minute, so 09:00:42 becomes 09:00:00 and a desk booked below has already
  // started.
  const now = Math.floor(Date.now() / MINUTE) * MINUTE
  // Reservations that have begun qualify as well as those that start within the lead time. One
  // that starts exactly at its end doesn't.
  const waiting = book
    .ofPeople([user], now, now + CHECK_IN_LEAD)
    .find(
      ({ start, checkedinby, terminated, details }) =>
        start < now + CHECK_IN_LEAD &&
        !checkedinby &&
        !terminated &&
        details.approved &&
        details.locations.length &&
        !(details.reservationtype & RESERVATION_TYPE_FLAGS.PERMANENT),
    )
  if (waiting) return waiting
  const desks = places.bookable().filter((place) => place.resourcetypes.includes(RESOURCE.desk))
  const ids = desks.map(({ id }) => id)
  const taken = book.taken(ids, now, now + HOUR)
  // The desk has to be free for the whole hour, and desks tied to groups are passed over.
  const free = desks.find(({ id, groups }) => !taken.has(id) && !groups.length)
  if (!free) return undefined
  const plan = { start: now, end: now + HOUR, host: user, locations: [free.id] }
  // `enter` returns a list, whose first entry is the occurrence just booked.
  return new Planner(organisation).enter({ ...plan, details: { subject: `Desk ${free.name}` } })[0]
}
