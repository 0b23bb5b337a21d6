/*
 * Serves the chats: their statecharts, the stored answers and the suggestions that depend on them.
 * A conversation starts when its definition is fetched without an instance id; the client then
 * sends its context after changes, and the offers are computed from what is stored, not from the
 * request. Most suggestions go through `freePlaces`, which turns the chosen day, people and
 * buildings into a search for a time slot. Conversations stay in memory, for as long as the
 * endpoints exist.
 */
import { MIN_DATE } from '@/core/codes'
import type { ContextEntry, StoredChat } from '@/core/records/chat'
import { DAY, HOUR, startOfDay, toIso } from '../dates'
import { Fields, notFound, type Call, type Endpoints } from '../endpoint'
import { firstContactId } from '../people/people'
import { RESOURCE } from '../places/placeFields'
import { occurrenceRecord } from '../reservations/occurrenceRecord'
import { readerOf } from '../reservations/readEndpoints'
import { readyMade, suggestPlaces } from '../reservations/suggestions'
import { forms, reservationFields } from '../settings/forms'
import { inLanguage } from '../settings/inLanguage'
import { toClock, toInstant } from '../zones'
import { bookPlace, FORM_IDS } from './bookPlace'
import { changeBooking } from './changeBooking'
import { feedback } from './feedback'

/**
 * Built once and shared by all conversations; `inLanguage` is applied to each response.
 */
const charts: Record<string, object | undefined> = {
  'find-a-desk': bookPlace('desk'),
  'find-a-room': bookPlace('room'),
  'change-a-booking': changeBooking,
  feedback,
}

/**
 * A function, so that each conversation gets objects of its own.
 */
const emptyBuckets = () => ({
  chat_answers: {},
  chat_feedback: {},
  result: {},
  related_reservation: null,
})

/** Stores conversations per user, so that nobody can read another user's. */
export function chatEndpoints(): Endpoints {
  const chats = new Map<string, StoredChat & { status: number }>()
  // The first conversation gets the id 101. Ids are shared by all users, which is why the key
  // needs the person too.
  let lastInstance = 100

  const keyOf = ({ organisation, person }: Call, instance: string) =>
    `${organisation.token} ${person.id} ${instance}`

  // An id that belongs to somebody else gives the same error as an unknown one, since the key
  // contains the caller.
  function find(call: Call, instance: string) {
    const chat = chats.get(keyOf(call, instance))
    if (!chat) throw notFound('This conversation is no longer here.')
    return chat
  }

  return {
    'GET webapi/chat/definition/*': (call) => {
      // Split before decoding, so an encoded slash stays within its part. The second part is the
      // instance id of a conversation to resume.
      const [chatid = '', given] = call.rest.split('/').map(decodeURIComponent)
      const chart = charts[chatid]
      if (!chart) throw notFound('There is no such chat.')
      // Resuming must find the conversation, or it fails; only a request without an id creates
      // one.
      const instanceid = given ? find(call, given).instanceid : String(++lastInstance)
      if (!given)
        chats.set(keyOf(call, instanceid), { ...emptyBuckets(), chatid, instanceid, status: 0 })
      return { chatid, instanceid, statechart: JSON.stringify(inLanguage(chart, call.me.language)) }
    },
    'GET webapi/chat/context/*': (call) => find(call, decodeURIComponent(call.rest)),
    'webapi/chat/updatecontext': (call) => {
      const chat = find(call, call.body.text('instanceid'))
      // Each bucket is replaced as a whole, not merged, and a missing one is emptied, so the
      // client has to send everything it wants to keep.
      for (const bucket of ['chat_answers', 'chat_feedback', 'result'] as const)
        chat[bucket] = (call.body.raw(bucket) ?? {}) as Record<string, ContextEntry>
      chat.related_reservation = call.body.raw('related_reservation') ?? null
      return new Response('OK')
    },
    'GET webapi/chat/showfeedback/*': (call) => {
      const { chat_feedback } = find(call, decodeURIComponent(call.rest))
      // Feedback counts as given once there is a comment; a rating alone doesn't end the asking.
      return { feedback_required: !chat_feedback.comment?.value }
    },
    'webapi/reporting/do/chatbestmatch': (call) => ({
      suggestions: suggestionsFor(call, find(call, call.body.text('instanceid'))),
    }),
    'webapi/reporting/do/chatsuggestioncontext': (call) => {
      const suggestion = call.body.raw('suggestion')
      const { chat_answers } = find(call, call.body.text('instanceid'))
      return { chat_answers: answersOf(call, new Fields(suggestion), chat_answers) }
    },
    'webapi/reporting/do/getchatformfields': ({ body, me }) => ({
      fields: inLanguage(reservationFields, me.language)
        .filter((field) => field.forms.includes(body.number('formid')))
        .map((field, index) => ({ ...field, displayorder: index + 1 })),
    }),
    'webapi/reporting/do/chatoffers': (call) => {
      const chat = find(call, call.body.text('instanceid'))
      // A kind without an entry in `offers` gives an empty list instead of an error.
      return inLanguage(offers[call.body.text('kind')]?.(call, chat) ?? [], call.me.language)
    },
  }
}

/**
 * What each kind of offer computes. The keys are the kinds that the charts pass to `offer`.
 */
const offers: Record<string, ((call: Call, chat: StoredChat) => unknown) | undefined> = {
  // Weights fall with the position: 0.9, 0.7, 0.5 and 0.3 for people, and 0.8, 0.6 and 0.4 for
  // groups. Ids from `firstContactId` on are left out.
  people: ({ organisation, person }) => ({
    contacts: [...organisation.people.keys()]
      .filter((id) => id !== person.id && id < firstContactId)
      .slice(0, 4)
      .map((id, index) => ({ id, w: 0.9 - index / 5, reason: 'You often meet' })),
    collabgroups: [...organisation.groups.values()]
      .filter(({ members }) => members.includes(person.id))
      .slice(0, 3)
      .map(({ id }, index) => ({ id, w: 0.8 - index / 5, reason: 'You belong to it' })),
  }),
  // Searches each building on its own, so the hours follow the zone of that building and one
  // without a free place drops out.
  buildings(call, chat) {
    const free = `Has free ${kindOf(chat)}s`
    return call.organisation.places
      .buildings()
      .filter(({ id }) => freePlaces(call, chat, [id]).length)
      .map(({ id }) => {
        const isHome = id === call.person.preferences.workingoffice
        return { id, w: isHome ? 1 : 0, reason: isHome ? 'You mostly work here' : free }
      })
  },
  places: ({ organisation, person }) =>
    organisation.places
      .inside(person.preferences.workingoffice ?? 0)
      .filter(({ resourcetypes }) => resourcetypes.includes(RESOURCE.meetingRoom))
      .slice(0, 6)
      .map(({ id }) => id),
  // Reuses the suggestions, so a room is offered here just when it could also be the match.
  rooms: (call, chat) =>
    suggestionsFor(call, chat).flatMap(({ w, reservationsuggestion: { locations } }) =>
      locations.map((id) => ({ id, w, reason: 'Free at that time' })),
    ),
  suggestions: suggestionsFor,
  occurrences: ownBookings,
  links(_call, chat) {
    // The answer is a list of occurrences, of which the first counts. Without one, the agenda is
    // the only link.
    const [chosen] = new Fields(chat.chat_answers.occurrence).records('value')
    if (!chosen) return [{ label: 'My agenda', path: 1 }]
    const id = chosen.text('id')
    return [
      { label: 'Change the booking', path: 6, params: [id, MIN_DATE] },
      { label: 'Look at it', path: 7, params: [id, chosen.text('occurrencedate')] },
      { label: 'Book another one like it', path: 5, reservation: likeIt(chosen) },
      { label: 'The house rules', url: 'https://norvale.example/house-rules' },
    ]
  },
}

/** The fields to copy into a new booking, without the id and the recurrence. */
function likeIt(booking: Fields) {
  // The times are copied as well, so the new booking starts out at the same time as the old one.
  const names = ['subject', 'locations', 'startdate', 'enddate', 'timezone', 'attendees']
  return Object.fromEntries(names.map((name) => [name, booking.raw(name)]))
}

/**
 * Up to five bookings of the next 14 days that have a place and haven't started. The person must
 * be the first attendee, so bookings to which they were merely invited are left out.
 */
function ownBookings(call: Call) {
  const now = Date.now()
  return call.organisation.book
    .ofPeople([call.person.id], now, now + 14 * DAY)
    .filter(({ details, start }) => start > now && details.locations.length > 0)
    .filter(({ details }) => details.attendees[0]?.userid === call.person.id)
    .slice(0, 5)
    .map((occurrence) => occurrenceRecord(occurrence, readerOf(call)))
}

function kindOf({ chatid }: StoredChat) {
  // Any chat other than the room chat counts as a desk chat.
  return chatid === 'find-a-room' ? 'room' : 'desk'
}

/** The chosen day, or the days of the chosen week, as wall-clock times. */
function wantedDays({ session }: Call, { chat_answers }: StoredChat) {
  const value = new Fields(chat_answers.dateRange).raw('value')
  if (!value) return []
  // A week is stored as an object with a `startDate`, a single day as a text.
  const isWeek = typeof value === 'object'
  const start = Date.parse(isWeek ? new Fields(value).text('startDate') : String(value))
  const first = startOfDay(toClock(start, session.zone))
  // Seven days from the start date, whichever weekday that is. No answer gives no days, and
  // therefore no suggestions.
  return Array.from({ length: isWeek ? 7 : 1 }, (_, index) => first + index * DAY)
}

/** The free places of the first chosen day that has any. Times are local to the place. */
function freePlaces(call: Call, chat: StoredChat, buildings: number[]) {
  const kind = kindOf(chat)
  const people = new Fields(chat.chat_answers.people).record('value')
  // The first building decides the zone for the whole search. The day comes from the session's
  // calendar, but 9:00 then means 9:00 at that building.
  const zone = call.organisation.places.get(buildings[0] ?? 0)?.zone ?? call.session.zone
  // Rounded up to a full hour: 14:20 becomes 15:00, and exactly 14:00 stays.
  const nextHour = Math.ceil(toClock(Date.now(), zone) / HOUR) * HOUR
  for (const day of wantedDays(call, chat)) {
    const closing = day + 17 * HOUR
    // A desk starts at 9:00 and lasts until closing, a room starts at 10:00 and lasts an hour. For
    // today at 14:20 that gives a desk from 15:00 to 17:00 and a room from 15:00 to 16:00.
    const from = Math.max(day + (kind === 'room' ? 10 : 9) * HOUR, nextHour)
    // Too late for this day; in a week the next one is tried.
    if (from >= closing) continue
    const to = kind === 'room' ? from + HOUR : closing
    const found = suggestPlaces(call, {
      from: toInstant(from, zone),
      to: toInstant(to, zone),
      kinds: forms.find(({ id }) => id === FORM_IDS[kind])?.resourcetypes ?? [],
      buildings,
      userids: people.numbers('userids'),
      collabgroups: people.numbers('collabgroups'),
    })
    // Wall-clock times, to be read together with `timezone`, whereas the search above needs
    // instants.
    const times = { timezone: zone, startdate: toIso(from), enddate: toIso(to) }
    // Returns at once, so all suggestions for a week are on the same day.
    if (found.length) return found.map((free) => ({ ...free, times }))
  }
  return []
}

/** Places that fit what was said so far, the best first. */
function suggestionsFor(call: Call, chat: StoredChat) {
  const chosen = new Fields(chat.chat_answers.buildings).numbers('value')
  const rooms = new Fields(chat.chat_answers.rooms).numbers('value')
  const home = call.person.preferences.workingoffice
  // "Anywhere" is stored as an empty list and, like no answer, falls back to the person's own
  // building. The chosen rooms may also be groups, hence the look at the parent ids. After the cut
  // to 12, the weights run from 1 down to 0.45.
  return freePlaces(call, chat, chosen.length ? chosen : home ? [home] : [])
    .filter(
      ({ place }) => !rooms.length || [place.id, ...place.pids].some((id) => rooms.includes(id)),
    )
    .slice(0, 12)
    .map(({ place, nearby, times }, index) => ({
      w: 1 - index / 20,
      nearby,
      reservationsuggestion: {
        ...readyMade(call, place),
        ...times,
        subject: kindOf(chat) === 'room' ? 'Team meeting' : 'At my desk',
      },
    }))
}

/** Fills in the unanswered questions from an accepted match. */
function answersOf(call: Call, suggestion: Fields, answers: StoredChat['chat_answers']) {
  const reservation = suggestion.record('reservationsuggestion')
  // The first location stands for the whole suggestion when the building is looked up.
  const [place] = call.organisation.places.some(reservation.numbers('locations'))
  const building = call.organisation.places.buildings().find(({ id }) => place?.pids.includes(id))
  // Keeps an answer that the person already gave. An empty list is truthy, so "Anywhere" also
  // counts as an answer and isn't overwritten.
  const given = (name: string, dataType: string, value: unknown) => ({
    [name]: answers[name]?.value ? answers[name] : { dataType, value },
  })
  // Rooms and fields are filled in only if the context already has such an entry, since a desk
  // chat doesn't ask for them. The suggestion itself always replaces an earlier one.
  return {
    ...given('dateRange', 'dateRangeWeek', reservation.text('startdate')),
    ...given('people', 'contactsAndGroups', { userids: [], collabgroups: [] }),
    ...given('buildings', 'locationsArray', building ? [building.id] : []),
    ...(Object.hasOwn(answers, 'rooms') && given('rooms', 'roomsArray', [])),
    ...(Object.hasOwn(answers, 'fields') && given('fields', 'customFields', {})),
    suggestion: { dataType: 'reservationSuggestion', value: suggestion },
  }
}
