/*
 * Defines the demo buildings as nested data and turns them into one flat list of places with their
 * floor plans. `createPlaces` walks each site from the building down to floors, rooms, zones and
 * spots, and adds a parent before its children because they carry its id. The inner functions
 * share the growing `places` list and `plans` map, whose sizes give the next ids, so the order of
 * the definitions decides the ids. The list is indexed by `Places` once all sites are done.
 */
import { LOCATION_CATEGORIES, type LocationCategory } from '@/core/codes'
import { ADMINISTRATORS } from '../people/people'
import { Random } from '../random'
import { BERLIN, LONDON, NEW_YORK } from '../zones'
import { drawBuilding, drawFloor, type FloorPlan } from './floorPlans'
import { EQUIPMENT, RESOURCE } from './placeFields'
import { Places, type Place } from './places'
import { numbered, type Floor, type Room, type Site, type Zone } from './site'
import { youngSites } from './youngSites'

/**
 * The order matters in two ways: `branchOffice` copies from the first two sites, and a room with
 * `joins` must come after the rooms that it names. Desk names continue from zone to zone on a
 * floor: `numbered('2.1', 1, 10)` gives 2.101 to 2.110, and the next zone starts at 2.111. In
 * working hours, 127 sets bits 0 to 6, which is the whole week.
 */
const norvale: Site[] = [
  {
    name: 'Harbour House',
    zone: LONDON,
    address: {
      text: '12 Quay Street, London E14 5HH',
      levels: ['United Kingdom', 'London', 'Docklands'],
      lat: 51.5033,
      lng: -0.0195,
    },
    hasPlan: true,
    floors: [
      {
        name: 'Ground floor',
        level: 0,
        hasPlan: true,
        rooms: [
          {
            name: 'Conference Hall West',
            seats: 40,
            video: true,
            projector: true,
            catering: true,
            preparation: 15,
            cleanup: 15,
            about: 'The wall to Conference Hall East opens. Ask the reception for the lectern.',
            hours: { start: '08:00', end: '22:00', days: 127 },
          },
          {
            name: 'Conference Hall East',
            seats: 30,
            projector: true,
            catering: true,
            preparation: 15,
            cleanup: 15,
          },
          { name: 'Gatehouse', seats: 6, video: true, about: 'Next to the reception, for guests.' },
          { name: 'Wellbeing room', seats: 1, resource: RESOURCE.facility },
          {
            name: 'Conference Hall',
            seats: 70,
            resource: RESOURCE.combinedRoom,
            projector: true,
            catering: true,
            preparation: 30,
            cleanup: 30,
            joins: ['Conference Hall West', 'Conference Hall East'],
          },
        ],
      },
      {
        name: 'Floor 2',
        level: 2,
        hasPlan: true,
        rooms: [
          {
            name: 'Anchor Room',
            seats: 12,
            video: true,
            projector: true,
            catering: true,
            cleanup: 5,
          },
          { name: 'Compass', seats: 6, video: true },
          { name: 'Rudder', seats: 4 },
          { name: 'Office 2.01', seats: 2, resource: RESOURCE.office, groups: [ADMINISTRATORS] },
        ],
        zones: [
          { name: 'Open studio', names: numbered('2.1', 1, 10), resource: RESOURCE.desk },
          { name: 'Project bay', names: numbered('2.1', 11, 18), resource: RESOURCE.desk },
        ],
      },
      {
        name: 'Floor 4',
        level: 4,
        hasPlan: true,
        rooms: [
          {
            name: 'Lighthouse',
            seats: 8,
            video: true,
            catering: true,
            about: 'The best view of the river. The blinds are worked from the panel at the door.',
          },
          { name: 'Beacon', seats: 10, video: true, projector: true },
          { name: 'Crow’s Nest', seats: 3, video: true },
          { name: 'Archive', seats: 2, hidden: true },
        ],
        zones: [
          {
            name: 'Quiet zone',
            names: numbered('4.1', 1, 14),
            resource: RESOURCE.desk,
            equipment: [EQUIPMENT.quiet],
          },
          { name: 'River side', names: numbered('4.1', 15, 24), resource: RESOURCE.desk },
        ],
      },
    ],
  },
  {
    name: 'Hudson Works',
    zone: NEW_YORK,
    address: {
      text: '430 West 14th Street, New York, NY 10014',
      levels: ['United States', 'New York', 'Manhattan'],
      lat: 40.7411,
      lng: -74.0066,
    },
    floors: [
      {
        name: 'Loft',
        level: 7,
        hasPlan: true,
        rooms: [
          {
            name: 'High Line',
            seats: 14,
            video: true,
            projector: true,
            catering: true,
            cleanup: 10,
          },
          { name: 'Pier 57', seats: 6, video: true },
          { name: 'Water Tower', seats: 4, video: true },
        ],
        zones: [
          { name: 'North windows', names: numbered('L.', 1, 10), resource: RESOURCE.desk },
          {
            name: 'Workshop side',
            names: numbered('L.', 11, 18),
            resource: RESOURCE.desk,
            // Overnight working hours.
            hours: { start: '18:00', end: '02:00', days: 62 },
          },
        ],
      },
    ],
  },
  {
    name: 'Quay car park',
    zone: LONDON,
    address: {
      text: '3 Quay Street, London E14 5HJ',
      levels: ['United Kingdom', 'London', 'Docklands'],
      lat: 51.5041,
      lng: -0.0212,
    },
    floors: [
      {
        name: 'Level −2',
        level: -2,
        hasPlan: false,
        zones: [
          {
            name: 'Staff parking',
            names: numbered('Bay 0', 11, 22),
            resource: RESOURCE.parking,
            hours: { start: '00:00', end: '00:00', days: 127 },
          },
        ],
      },
      {
        name: 'Level −1',
        level: -1,
        hasPlan: false,
        zones: [{ name: 'Pool cars', names: ['Electric hatchback'], resource: RESOURCE.vehicle }],
      },
    ],
  },
  {
    // At the same position as Hudson Works, with a PNG, a broken and a missing floor plan.
    name: 'Hudson Annex',
    zone: NEW_YORK,
    address: {
      text: '430 West 14th Street, entrance B, New York, NY 10014',
      levels: ['United States', 'New York', 'Manhattan'],
      lat: 40.7411,
      lng: -74.0066,
    },
    floors: (['png', 'broken', 'missing'] as const).map((picture, level) => ({
      name: `Annex ${level + 1}`,
      level: level + 1,
      hasPlan: true,
      picture,
      rooms: [{ name: `Studio ${level + 1}`, seats: 5 }],
      zones: [
        {
          name: 'Drawing tables',
          names: numbered(`A${level + 1}.`, 1, 6),
          resource: RESOURCE.desk,
        },
      ],
    })),
  },
]

/** Small sites, so that a search finds more buildings than fit on a page. */
const studyCentres: Site[] = [
  ['Aberdeen', 57.1497, -2.0943],
  ['Bath', 51.3811, -2.359],
  ['Belfast', 54.5973, -5.9301],
  ['Brighton', 50.8225, -0.1372],
  ['Bristol', 51.4545, -2.5879],
  ['Cambridge', 52.2053, 0.1218],
  ['Cardiff', 51.4816, -3.1791],
  ['Dundee', 56.462, -2.9707],
  ['Durham', 54.7753, -1.5849],
  ['Exeter', 50.7184, -3.5339],
  ['Glasgow', 55.8642, -4.2518],
  ['Hull', 53.7457, -0.3367],
  ['Inverness', 57.4778, -4.2247],
  ['Leeds', 53.8008, -1.5491],
  ['Leith', 55.9753, -3.1663],
  ['Lincoln', 53.2307, -0.5406],
  ['Norwich', 52.6309, 1.2974],
  ['Oxford', 51.752, -1.2577],
  ['Plymouth', 50.3755, -4.1427],
  ['Swansea', 51.6214, -3.9436],
  ['Truro', 50.2632, -5.051],
  ['York', 53.96, -1.0873],
].map(([city, lat, lng]) => ({
  name: `Study Centre ${city}`,
  zone: LONDON,
  address: {
    text: `1 Station Square, ${city}`,
    levels: ['United Kingdom', String(city)],
    lat: Number(lat),
    lng: Number(lng),
  },
  floors: [
    {
      name: 'Ground floor',
      level: 0,
      hasPlan: false,
      rooms: [{ name: `Reading room ${city}`, seats: 12, resource: RESOURCE.facility }],
    },
  ],
}))

/** A site whose time zone is an hour ahead of most colleagues'. */
const hamburg: Site = {
  name: 'Study Centre Hamburg',
  zone: BERLIN,
  address: {
    text: 'Am Sandtorkai 30, 20457 Hamburg',
    levels: ['Germany', 'Hamburg', 'HafenCity'],
    lat: 53.5438,
    lng: 9.9961,
  },
  floors: [
    {
      name: 'Speicher',
      level: 1,
      hasPlan: true,
      rooms: [{ name: 'Elbe', seats: 6, video: true }],
      zones: [{ name: 'Canal side', names: numbered('H.', 1, 8), resource: RESOURCE.desk }],
    },
  ],
}

/** A building of the large organisation: five floors with twenty desks and five rooms each. */
function branchOffice(number: number): Site {
  // Odd numbers copy the zone and address of Hudson Works, even ones those of Harbour House. Of
  // forty branches, twenty each thus share one position on the map, and only the address text
  // differs.
  const home = norvale[number % 2]
  if (!home) throw new Error('No building to copy')
  return {
    name: `Campus ${number}`,
    zone: home.zone,
    address: { ...home.address, text: `${number} Campus Road, ${home.address.levels[1]}` },
    floors: Array.from({ length: 5 }, (_, floor) => ({
      name: `Floor ${floor}`,
      level: floor,
      hasPlan: true,
      rooms: [12, 8, 6, 4, 4].map((seats, room) => ({
        name: `Room ${floor}.0${room + 1}`,
        seats,
        video: room < 3,
      })),
      zones: [
        { name: 'North', names: numbered(`${floor}.1`, 1, 10), resource: RESOURCE.desk },
        { name: 'South', names: numbered(`${floor}.2`, 1, 10), resource: RESOURCE.desk },
      ],
    })),
  }
}

/**
 * With `scale`, forty more buildings of 141 places each (the building, 5 floors, 10 zones, 25
 * rooms and 100 desks) come before the young sites, whose ids therefore move up by 5,640.
 */
export function createPlaces(random: Random, scale: boolean) {
  // 125 bookable places in each further building make some 5,000 in all.
  const sites = [
    ...norvale,
    ...studyCentres,
    hamburg,
    ...Array.from({ length: scale ? 40 : 0 }, (_, n) => branchOffice(n + 1)),
  ]
  const places: Place[] = []
  // `nextPlan` counts this map, so each plan must be stored before the next id is asked for;
  // otherwise two plans would get the same id.
  const plans = new Map<number, FloorPlan>()
  // Plan ids differ from their floors' ids, so that mixing them up shows.
  const nextPlan = () => plans.size + 1

  // Appends a place and returns the same object that is in the list, so callers can still set its
  // plan later. `more` is spread last and replaces whole properties: `values` given there is not
  // merged with the empty default.
  function add(
    site: Site,
    name: string,
    pids: number[],
    more: Partial<Place> & { category?: LocationCategory } = {},
  ) {
    const place: Place = {
      id: places.length + 101,
      name,
      pids,
      resourcetypes: [],
      values: {},
      preparation: 0,
      cleanup: 0,
      groups: [],
      zone: site.zone,
      ...more,
    }
    places.push(place)
    return place
  }

  function addRoom(site: Site, room: Room, pids: number[]) {
    // Looks only among places already added whose nearest parent is the same floor, so a room of
    // that name elsewhere isn't joined. For Conference Hall this finds 103 and 104, and `Places`
    // then blocks it together with either half, while the halves don't block each other.
    const joined = places.filter(
      ({ name, pids: [at] }) => at === pids[0] && room.joins?.includes(name),
    )
    const { preparation = 0, cleanup = 0, groups = [], hours } = room
    // The values are worked out before the room is appended. Conference Hall West sees two places,
    // the building and the floor, and so gets layout 3 and the year 2021; the next room gets
    // layout 1 and 2022.
    return add(site, room.name, pids, {
      hours,
      resourcetypes: [room.resource ?? RESOURCE.meetingRoom],
      preparation,
      cleanup,
      groups,
      values: {
        seatingCapacity: room.seats,
        videoConferencing: room.video,
        projector: room.projector,
        refreshments: room.catering,
        // Varies the values from one room to the next.
        layout: 1 + (places.length % 3),
        refurbished: `${2019 + (places.length % 8)}-05-01T00:00:00Z`,
        about: room.about,
        caretaker: `${site.name}, extension 22`,
        locationHidden: room.hidden,
        locationImages: true,
        combinedLink: joined.length ? joined.map(({ id }) => id) : undefined,
      },
    })
  }

  function addSpot(
    site: Site,
    name: string,
    { resource, equipment = [], hours }: Zone,
    pids: number[],
    random: Random,
  ) {
    const isDesk = resource === RESOURCE.desk
    // Drawn for parking bays and cars too, although only desks use the result. The number and
    // order of draws decide what later spots get from the same generator, so moving this into the
    // desk branch would change their values.
    const gear = [EQUIPMENT.standing, EQUIPMENT.screens, EQUIPMENT.docking].filter(() =>
      random.chance(0.5),
    )
    // The equipment sum serves as a bitmask only while no bit is added twice, so a zone must not
    // list one of the three that are drawn at random. A vehicle skips the draw for `charger`, as
    // the condition before it is already true.
    return add(site, name, pids, {
      resourcetypes: [resource],
      hours,
      // Time to charge a car between bookings.
      cleanup: resource === RESOURCE.vehicle ? 30 : 0,
      values: isDesk
        ? { equipment: [...gear, ...equipment].reduce((sum, bit) => sum + bit, 0) }
        : {
            charger: resource === RESOURCE.vehicle || random.chance(0.3),
            locationImages: resource === RESOURCE.vehicle,
          },
    })
  }

  function addFloor(site: Site, floor: Floor, building: Place, random: Random) {
    const place = add(site, floor.name, [building.id], {
      category: LOCATION_CATEGORIES.FLOOR,
      floor: floor.level,
    })
    // Nearest parent first, as `pids` requires. `addRoom` relies on the floor being at index 0,
    // and a spot puts its zone in front of both.
    const around = [place.id, building.id]
    const rooms = (floor.rooms ?? []).map((room) => addRoom(site, room, around))
    const zones = (floor.zones ?? []).map((zone) => {
      // The zone is added before its spots because they need its id.
      const group = add(site, zone.name, around, { category: LOCATION_CATEGORIES.ZONE })
      const spots = zone.names.map((name) =>
        addSpot(site, name, zone, [group.id, ...around], random),
      )
      return { group, spots }
    })
    // Without a plan, `floorplanid` stays unset, so `tagsFor` finds no distances and such a floor
    // gets no colleagues tag.
    if (!floor.hasPlan) return place
    // A joined room is represented by its parts, and a hidden one isn't shown at all. Neither gets
    // a `floorplanid` below: on the ground floor of Harbour House that concerns Conference Hall,
    // on Floor 4 the Archive.
    const drawn = rooms.filter(({ values }) => !values.combinedLink && !values.locationHidden)
    const plan = drawFloor(nextPlan(), {
      rooms: drawn.map(({ id, name, values }) => ({
        id,
        name,
        seats: Number(values.seatingCapacity),
      })),
      zones: zones.map(({ group, spots }) => ({ id: group.id, name: group.name, desks: spots })),
    })
    // `picture` is undefined for an ordinary floor; the annex sets it to get its special cases.
    plans.set(plan.id, { ...plan, picture: floor.picture })
    place.directfloorplan = true
    // Everything drawn refers to the plan, the floor itself included. Only the floor is marked
    // with `directfloorplan`; zones, rooms and spots merely appear on it.
    for (const shown of [
      place,
      ...drawn,
      ...zones.flatMap(({ group, spots }) => [group, ...spots]),
    ]) {
      shown.floorplanid = plan.id
    }
    return place
  }

  function addSite(site: Site, random: Random) {
    const building = add(site, site.name, [], {
      category: LOCATION_CATEGORIES.BUILDING,
      address: site.address,
      values: { locationImages: true },
    })
    // The floors come first, as the building's drawing is made from the finished floor places. In
    // Harbour House the floors take plans 1 to 3 and the building takes 4.
    const floors = site.floors.map((floor) => addFloor(site, floor, building, random))
    // The building then has no plan of its own, though its floors may have theirs.
    if (!site.hasPlan) return
    const plan = drawBuilding(nextPlan(), floors)
    plans.set(plan.id, plan)
    building.floorplanid = plan.id
    building.directfloorplan = true
  }
  // These sites draw from one generator in turn, so a desk added to one changes the equipment in
  // those after it. Each young site starts a fresh generator with the same seed and doesn't depend
  // on its neighbours.
  for (const site of sites) addSite(site, random)
  // A separate random generator, so that these sites don't change the rest of the demo data.
  for (const site of youngSites) addSite(site, new Random(7))
  // `Places` reads parents and joined rooms once, in its constructor, so it has to be made after
  // the last place was added. A place appended to the list later would not be found.
  return { places: new Places(places), plans }
}
