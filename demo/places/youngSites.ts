/*
 * Describes two buildings as plain data, one in Amsterdam and one in Kolkata, and tells whether a
 * given place belongs to either. The site list is the single source: the set of names is derived
 * from it, and the lookup compares the name of a place's building with that set. The building's
 * name is thus the only link between a place and its site, so it has to be the same on both sides.
 */
import { BERLIN, KOLKATA } from '../zones'
import { RESOURCE } from './placeFields'
import type { Place, Places } from './places'
import { numbered, type Site } from './site'

/** Sites with other time zones and unusual hours, for scheduling across several cities. */
export const youngSites: Site[] = [
  {
    name: 'Pakhuis Amsterdam',
    zone: BERLIN,
    address: {
      text: 'Oostelijke Handelskade 34, 1019 BN Amsterdam',
      levels: ['Netherlands', 'Amsterdam', 'Zeeburg'],
      lat: 52.3765,
      lng: 4.9337,
    },
    floors: [
      {
        name: 'Begane grond',
        level: 0,
        hasPlan: false,
        rooms: [
          { name: 'Kade', seats: 16, video: true, projector: true, catering: true, cleanup: 10 },
          { name: 'Sluis', seats: 8, video: true },
          {
            name: 'Marktzaal',
            seats: 20,
            projector: true,
            about: 'The market is held here on the other days.',
            hours: { start: '09:00', end: '17:00', days: 0b0010100 },
          },
        ],
        zones: [
          { name: 'Fleet', names: ['Cargo bike', 'Delivery van'], resource: RESOURCE.vehicle },
        ],
      },
      {
        name: 'Eerste verdieping',
        level: 1,
        hasPlan: false,
        zones: [{ name: 'Werkplaats', names: numbered('P.', 1, 70), resource: RESOURCE.desk }],
      },
    ],
  },
  {
    name: 'Kolkata Studio',
    zone: KOLKATA,
    address: {
      text: 'Plot 7, Sector V, Salt Lake, Kolkata 700091',
      levels: ['India', 'Kolkata', 'Salt Lake'],
      lat: 22.5763,
      lng: 88.4339,
    },
    floors: [
      {
        name: 'Third floor',
        level: 3,
        hasPlan: false,
        rooms: [
          { name: 'Howrah', seats: 10, video: true, projector: true },
          {
            name: 'Night desk',
            seats: 6,
            video: true,
            about: 'Staffed while London works late.',
            hours: { start: '22:00', end: '06:00', days: 0b0111110 },
          },
        ],
      },
    ],
  },
]

/**
 * Built once when the module loads, so a site pushed to the array later would not be recognised.
 */
const names = new Set(youngSites.map(({ name }) => name))

/** Whether a place is in `youngSites`. `fillYoungOffices` books those, so `fillDay` skips them. */
export function isYoung(places: Places, place: Place) {
  // Tests the building's name, not the place's own: the room "Kade" counts because `buildingOf`
  // leads to "Pakhuis Amsterdam".
  return names.has(places.buildingOf(place)?.name ?? '')
}
