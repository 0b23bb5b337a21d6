import { USER_STATUS } from '@/core/codes'
import { DAY, startOfDay } from './dates'
import { createGroups, type Group } from './people/groups'
import { contacts } from './people/names'
import { createPeople, crowd, type Person } from './people/people'
import { createPlaces } from './places/sites'
import type { FloorPlan } from './places/floorPlans'
import type { Places } from './places/places'
import type { FoundPlaces } from './places/search'
import { Random } from './random'
import { ReservationBook, type Effort } from './reservations/book'
import { planFirstPerson } from './reservations/firstPerson'
import type { SignedAction } from './reservations/invitations'
import { fillHouse } from './reservations/fullHouse'
import { fillYoungOffices } from './reservations/youngOffices'
import { services } from './settings/services'

/** One organisation with all it has. Everything is forgotten when the server stops. */
export interface Organisation {
  /** Identifies the organisation at sign-in, and in links and QR codes. */
  token: string
  /** By `performance.now()`: when somebody last asked for it, or for anything in it. */
  lastUse: number
  name: string
  usesSingleSignOn: boolean
  people: Map<number, Person>
  groups: Map<number, Group>
  /** Names of the organisations that people belong to; its own is the first. */
  organisations: Map<number, string>
  places: Places
  plans: Map<number, FloorPlan>
  book: ReservationBook
  /** The outbox. No mail is really sent. */
  mails: Mail[]
  /** The actions of the links in those mails, by signature. */
  actions: Map<string, SignedAction>
  /** How often each page of the client was visited. */
  visits: Map<string, number>
  /** Cached results of place searches, by search id, for paging. */
  searches: Map<string, FoundPlaces>
}

export interface Mail {
  to: string
  subject: string
  text: string
  /** Routes of the client. */
  links?: { label: string; route: string }[]
}

export interface OrganisationOptions {
  token: string
  usesSingleSignOn?: boolean
  /** 10,000 people, 5,000 places and 1,000 reservations a day. */
  scale?: boolean
  /** The first person's working day begins earlier or ends later, so that it includes now. */
  flexibleHours?: boolean
}

export function createOrganisation({
  token,
  usesSingleSignOn = false,
  scale = false,
  flexibleHours = false,
}: OrganisationOptions): Organisation {
  const random = new Random(2026)
  const name = 'Norvale Institute'
  const names = [name, ...new Set(contacts.map(({ organisation }) => organisation))]
  const organisations = new Map(names.map((name, index) => [index + 1, name]))
  const people = createPeople({ count: scale ? 10_000 : 80, organisations, random })
  const { places, plans } = createPlaces(random, scale)

  const buildings = places.buildings()
  for (const person of people.values()) {
    const home = buildings.find(({ zone }) => zone === person.zone)
    if (!person.isContact) person.preferences.workingoffice = home?.id
  }

  function turnaroundOf(id: number, { preparation, cleanup, services: ordered }: Effort) {
    const place = places.get(id)
    const booked = services.filter((service) => ordered.includes(service.id))
    return {
      before: Math.max(
        preparation,
        place?.preparation ?? 0,
        ...booked.map((s) => s.preparationTime),
      ),
      after: Math.max(cleanup, place?.cleanup ?? 0, ...booked.map((s) => s.cleanupTime)),
    }
  }

  const book = new ReservationBook(places, turnaroundOf)
  const organisation: Organisation = {
    token,
    lastUse: 0,
    name,
    usesSingleSignOn,
    people,
    groups: createGroups(people.size),
    organisations,
    places,
    plans,
    book,
    mails: [
      {
        to: 'employee@demo.example',
        subject: 'Your access card',
        text: 'Your new card lies at the reception desk. Register it and it opens doors and panels.',
        links: [{ label: 'Register the card', route: `/register/card/${token}/04A2B61C7F5E80` }],
      },
    ],
    actions: new Map(),
    visits: new Map(),
    searches: new Map(),
  }
  planFirstPerson(organisation, flexibleHours)
  fillHouse(organisation, random, scale)
  fillYoungOffices(organisation)
  gatherCrowd(organisation)
  return organisation
}

/** Sets everyone in `crowd` to work in Harbour House, from a week ago to two weeks ahead. */
function gatherCrowd({ people, places }: Organisation) {
  const building = places.buildings().find(({ name }) => name === 'Harbour House')?.id
  const today = startOfDay(Date.now())
  for (const id of crowd) {
    for (let day = today - 7 * DAY; day <= today + 14 * DAY; day += DAY)
      people.get(id)?.statuses.set(day, { status: USER_STATUS.IN_OFFICE, building })
  }
}
