import type { UserStatus } from '@/core/codes'
import { USER_PREFERENCES } from '@/profile/userPreferences'
import { plainLetters } from '../plainLetters'
import type { Random } from '../random'
import { LONDON, NEW_YORK } from '../zones'
import { colleagues, contacts, ownContacts } from './names'

/** User groups, which grant rights. */
export const ADMINISTRATORS = 1
export const EVERYONE = 2
export const SCHEDULERS = 3

export const userGroups = [
  { groupid: ADMINISTRATORS, name: 'Administrators' },
  { groupid: EVERYONE, name: 'Everyone' },
  { groupid: SCHEDULERS, name: 'Schedulers' },
]

export interface Person {
  id: number
  name: string
  username: string
  email: string
  /** The first one is the default. */
  emails: string[]
  numbers: string[]
  groups: number[]
  organisationid: number
  /** Contacts are invited, but have no account. */
  isContact: boolean
  /** The owner of a private contact, who alone can find it. Undefined for public contacts. */
  owner?: number
  /** The people who may act for this person. */
  delegateTo: number[]
  hasPicture: boolean
  /** An uploaded picture, as base64 text. */
  picture?: string
  /** The phones to which notifications go. */
  pushTokens: Set<string>
  /** The access cards that open doors and panels for this person. */
  cards: Set<string>
  password: string
  language: string
  zone: string
  preferences: Preferences
  /** The preference map that the client keeps, as JSON text. */
  profile: string
  /** The statuses that the person set, by day. */
  statuses: Map<number, DayChoice>
  /** When the settings last changed. */
  changed: number
}

export interface DayChoice {
  status?: UserStatus
  building?: number | null
}

export interface Preferences {
  startofday: string
  endofday: string
  workingdays: number
  timeintervalresolution: number
  workfromhome: boolean
  allowcolleaguestofindme: boolean
  displaydevicecalendar: boolean
  exchangeallowavailability: boolean
  exchangecanaccesscalendar: boolean
  /** The building where the person mostly works. */
  workingoffice?: number
}

export const firstContactId = 900_001

/** Enough people in one building to overflow every list of them. */
export const crowd = Array.from({ length: 25 }, (_, index) => 41 + index)

export interface PeopleOptions {
  count: number
  organisations: Map<number, string>
  random: Random
}

type PersonStart = Pick<Person, 'id' | 'name' | 'email' | 'organisationid' | 'isContact' | 'owner'>

export function createPerson(start: PersonStart): Person {
  const { id, email, isContact } = start
  return {
    ...start,
    username: email,
    emails: [email],
    numbers: [],
    groups: isContact ? [] : [EVERYONE],
    delegateTo: [],
    hasPicture: false,
    pushTokens: new Set(),
    cards: new Set(),
    password: 'demo',
    language: 'en',
    zone: LONDON,
    preferences: {
      startofday: '08:00:00',
      endofday: '18:00:00',
      workingdays: 0b0111110,
      timeintervalresolution: 15,
      workfromhome: true,
      allowcolleaguestofindme: true,
      displaydevicecalendar: false,
      exchangeallowavailability: true,
      exchangecanaccesscalendar: true,
    },
    profile: JSON.stringify({
      r: 2,
      uid: id,
      [USER_PREFERENCES.mobileAgendaShowFreeTime]: true,
      // The form "Meeting rooms": most desks are empty on most days.
      [USER_PREFERENCES.schedulerDefaultForm]: 2,
      // Directions between reservations are on for the user scheduler@demo.example.
      [USER_PREFERENCES.mobileShowDirectionsBetweenRes]: id === 2,
    }),
    statuses: new Map(),
    changed: 0,
  }
}

const signIn = [
  { username: 'employee@demo.example', groups: [EVERYONE] },
  { username: 'scheduler@demo.example', groups: [EVERYONE, SCHEDULERS] },
  { username: 'admin@demo.example', groups: [ADMINISTRATORS, EVERYONE] },
]

export function createPeople({ count, organisations, random }: PeopleOptions) {
  const people = new Map<number, Person>()
  const addresses = new Set<string>()

  function add(name: string, organisationid: number, domain: string, isContact = false) {
    const id = isContact ? firstContactId + people.size - count : people.size + 1
    const email = freeAddress(name, domain, addresses)
    const account = isContact ? undefined : signIn[id - 1]
    const person = createPerson({ id, name, email, organisationid, isContact })
    if (account) {
      person.username = account.username
      person.emails.push(account.username)
      person.groups = account.groups
    }
    if (random.chance(0.8)) person.numbers.push(phoneNumber(random))
    person.hasPicture = !isContact && id !== 1 && random.chance(0.45)
    person.preferences.workfromhome = id % 4 !== 2
    // The first ones work together in London.
    if (!isContact && id % 5 === 0 && id > 9) person.zone = NEW_YORK
    people.set(id, person)
  }

  for (const name of colleagues.slice(0, count)) add(name, 1, 'norvale.example')
  while (people.size < count) {
    const [given = ''] = random.pick(colleagues).split(' ')
    const family = random.pick(colleagues).split(' ').at(-1)
    add(`${given} ${family}`, 1, 'norvale.example')
  }
  for (const { name, organisation } of contacts) {
    const [organisationid = 1] =
      [...organisations].find(([, known]) => known === organisation) ?? []
    add(name, organisationid, `${plainLetters(organisation).split('-')[0]}.example`, true)
  }
  keepContacts(people, organisations, addresses, count)
  const first = people.get(1)
  first?.numbers.push('+31 6 5550 0187')
  follow(first, { users: [2, 4, 5, 10], groups: [6] })
  follow(people.get(2), { users: crowd, groups: [9] })
  // The scheduler may act for the first colleague.
  first?.delegateTo.push(2)
  return people
}

/** Adds the first colleague's private contacts: a few, or 2,000 in a large organisation. */
function keepContacts(
  people: Map<number, Person>,
  organisations: Map<number, string>,
  addresses: Set<string>,
  colleagueCount: number,
) {
  const known = colleagueCount > colleagues.length ? 2000 : ownContacts.length
  for (let index = 0; index < known; index++) {
    const { name, organisation } = ownContacts[index % ownContacts.length] ?? { name: '' }
    const [organisationid = 1] = [...organisations].find(([, it]) => it === organisation) ?? []
    const id = firstContactId + people.size - colleagueCount
    const email = freeAddress(name, 'contacts.example', addresses)
    const round = Math.floor(index / ownContacts.length)
    const numbered = round ? `${name} ${round + 1}` : name
    const contact = createPerson({
      id,
      name: numbered,
      email,
      organisationid,
      isContact: true,
      owner: 1,
    })
    // A contact with an access card can't be deleted.
    if (index === 2) contact.cards.add('04C3A91D2E5F80')
    people.set(id, contact)
  }
}

/** Sets the colleagues and groups that a person's week view shows. */
function follow(person: Person | undefined, colleagues: { users: number[]; groups: number[] }) {
  if (!person) return
  const profile = JSON.parse(person.profile)
  profile[USER_PREFERENCES.mobileWeekViewFilters] = colleagues
  person.profile = JSON.stringify(profile)
}

function freeAddress(name: string, domain: string, taken: Set<string>) {
  const local = plainLetters(name).replace('-', '.')
  let address = `${local}@${domain}`
  for (let number = 2; taken.has(address); number++) address = `${local}${number}@${domain}`
  taken.add(address)
  return address
}

function phoneNumber(random: Random) {
  return `+44 20 7946 ${String(random.below(1000)).padStart(4, '0')}`
}

/** Whether every search word is a prefix of a word in the person's name or email address. */
export function isFoundBy(person: Person, search: string) {
  const words = plainLetters(`${person.name} ${person.email}`).split('-')
  return plainLetters(search.replaceAll('%', ' '))
    .split('-')
    .every((wanted) => words.some((word) => word.startsWith(wanted)))
}
