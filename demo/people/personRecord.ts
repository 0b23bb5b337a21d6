/*
 * Turns stored people into the records that describe them, without changing them. The light record
 * needs the person and one lookup of their employer. The full record spreads the light one and
 * adds contact data, groups and delegates, for which it goes through everybody in the
 * organisation.
 */
import type { Organisation } from '../organisation'
import { userGroups, type Person } from './people'

/** Some public contacts are listed, but can't be selected. */
export function isSelectable({ id, isContact, owner }: Person) {
  // Of the contacts without an owner, those whose id is a multiple of 4 are refused: 8 can't be
  // selected, 9 can.
  return !isContact || !!owner || id % 4 !== 0
}

/** The picture's id in `webapi/image/u/`. Includes its size, so a new one gets a new URL. */
function pictureGuid({ id, hasPicture, picture }: Person) {
  // Being falsy, the empty string also leaves `profilepic` empty in `lightPerson`, where a URL
  // would otherwise be built.
  if (!hasPicture && !picture) return ''
  // A picture of length 300 gives `0000012c`. With `hasPicture` but no picture, the version is all
  // zeros.
  const version = (picture?.length ?? 0).toString(16).padStart(8, '0')
  return `${version}-0000-4000-8000-${String(id).padStart(12, '0')}`
}

/** What a list needs to show a person. */
export function lightPerson(person: Person, organisation: Organisation, origin: string) {
  const { id, name, username, email, numbers, organisationid } = person
  const profilepicguid = pictureGuid(person)
  const employer = organisation.organisations.get(organisationid)
  return {
    id,
    name,
    username,
    email,
    number: numbers[0] ?? '',
    phoneNumber: numbers[0] ?? '',
    organisationid,
    organisation: employer ? { id: organisationid, Name: employer } : null,
    profilepic:
      profilepicguid && `${origin}/webapi/Image/u/${organisation.token}/${profilepicguid}`,
    profilepicguid,
  }
}

/**
 * The result has the order of `userGroups`, and ids that aren't listed there are dropped.
 */
export function groupsOf({ groups }: Person) {
  return userGroups.filter(({ groupid }) => groups.includes(groupid))
}

export function fullPerson(person: Person, organisation: Organisation, origin: string) {
  const { id, emails, numbers, delegateTo, preferences, owner, isContact } = person
  // Contacts have no account, so they can't be delegates.
  const everybody = isContact ? [] : [...organisation.people.values()]
  // Delegates are stored with the person who appoints them, so the opposite direction takes a
  // search.
  const delegateFor = everybody.filter((other) => other.delegateTo.includes(id))
  return {
    ...lightPerson(person, organisation, origin),
    emails: emails.map((email, index) => ({ id: index + 1, email, isprimary: !index })),
    numbers: numbers.map((number, index) => ({ id: index + 1, number, isprimary: !index })),
    groups: groupsOf(person),
    teams: [],
    cards: [],
    loadoptions: 0,
    locations: preferences.workingoffice ? [preferences.workingoffice] : [],
    delegateTo,
    delegateFor: delegateFor.map((other) => other.id),
    selectable: isSelectable(person),
    ispublic: isContact && !owner,
    allowColleaguesToFindMe: preferences.allowcolleaguestofindme,
    resourceid: 0,
  }
}
