import { ATTENDEE_TYPE } from '@/core/codes'
import type { WallClock } from '@/core/dates/clocks'
import { FastLocation } from '@/core/places/fastLocation'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { useLocationInfoStore } from '@/places/locationInfoStore'

const MINUTE = 60_000
const names = ['Anchor Room', 'Compass', 'Lighthouse', 'Beacon', 'Rudder', 'Gatehouse']
const subjects = [
  'Budget review',
  'Stand-up',
  'Visitor: Dr Okafor',
  'Usability tests with visitors',
]
const lengths = [45, 30, 15, 60, 45]
const attendees = [
  { userid: -1, user: { name: 'Mira Oduya' }, attendeetype: ATTENDEE_TYPE.HOST },
  { userid: -2, user: { name: 'Jun Kowalczyk' } },
]

/** Sample data for the gallery and the benchmark. Its negative ids are never asked of the server. */
export function sampleDay(day: WallClock, placeCount: number, perPlace: number) {
  const settings = [
    { n: 'StartOfDay', v: '08:00:00' },
    { n: 'EndOfDay', v: '18:00:00' },
  ]
  const places = Array.from({ length: placeCount }, (_, index) => {
    const n = `${names[index % names.length]} ${Math.floor(index / names.length) || ''}`.trim()
    return new FastLocation({ id: -1 - index, n, t: 1, o: index, s: settings }, new Map())
  })
  useLocationInfoStore().updateCache(places.map(({ id, name }) => ({ id, name })))

  const at = (minute: number) => new Date(day.getTime() + minute * MINUTE)
  const reservations = places.flatMap(({ id }, place) =>
    Array.from({ length: perPlace }, (_, index) => {
      const start = 480 + (index * 600) / perPlace
      const [startdate, enddate] = [at(start), at(start + (lengths[(index + place) % 5] ?? 30))]
      return toTrackedReservation({
        id: `${place}-${index}`,
        subject: subjects[(index + place) % subjects.length],
        startdate,
        enddate,
        utcstartdate: startdate,
        utcenddate: enddate,
        approved: (index + place) % 4 > 0,
        reservationtype: 1,
        customcleanuptime: (index + place) % 5 === 1 ? 15 : 0,
        locations: [id],
        attendees,
      })
    }),
  )
  return { places, reservations }
}
