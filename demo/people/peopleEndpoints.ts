/*
 * Serves the directory of colleagues and contacts and takes changes to it. Lists for a caller
 * start from everybodyFor, which leaves out other people's private contacts, and then become light
 * or full records. A change to a person named by id goes through findToChange, which checks the
 * caller's right before anything is touched. It returns the stored object, so assigning to its
 * fields is enough to keep the change.
 */
import { forbidden, notFound, ServerError, type Call, type Endpoints } from '../endpoint'
import { readPicture } from '../pictures'
import type { Views } from '../views'
import { addressesIn } from '../settings/settings'
import { fullPerson, groupsOf, isSelectable, lightPerson } from './personRecord'
import {
  ADMINISTRATORS,
  createPerson,
  firstContactId,
  isFoundBy,
  userGroups,
  type Person,
} from './people'

export const peopleViews: Views = {
  usersandcontacts: (call) => everybodyFor(call).map((person) => light(person, call)),
  publicandprivatecontacts: (call) =>
    everybodyFor(call)
      .filter(({ isContact }) => isContact)
      .map((person) => light(person, call)),
}

export const peopleEndpoints: Endpoints = {
  'Services/UsersWS.svc/GetFullUsersById': (call) =>
    byIds(call).map((person) => fullPerson(person, call.organisation, call.url.origin)),
  'Services/UsersWS.svc/GetUsersById': (call) =>
    byIds(call).map((person) => ({ ...light(person, call), groups: groupsOf(person) })),
  // These two are called by administrators' scripts.
  'Services/UsersWS.svc/GetGroups': () => userGroups,
  'Services/UsersWS.svc/GetLoginUsersSettingsAndEmails': (call) =>
    [...call.organisation.people.values()]
      .filter(({ isContact }) => !isContact)
      .map((person) => fullPerson(person, call.organisation, call.url.origin)),
  'Services/UsersWS.svc/GetContacts': (call) => {
    const search = call.body.text('search')
    const isOpen = call.body.flag('searchOnlySelectable') ? isSelectable : () => true
    const found = everybodyFor(call).filter((person) => isFoundBy(person, search) && isOpen(person))
    // A maximum of 0 means 50. The list is cut before the full records are built, so none are made
    // in vain.
    return found
      .slice(0, call.body.number('maxusers') || 50)
      .map((person) => fullPerson(person, call.organisation, call.url.origin))
  },
  'Services/UsersWS.svc/GetFullManagedUsers': (call) =>
    everybodyFor(call)
      .filter((person) => person === call.me || mayChange(call, person))
      .map((person) => fullPerson(person, call.organisation, call.url.origin)),

  'Services/UsersWS.svc/Save6': save,
  'Services/UsersWS.svc/SaveUserSettings': save,
  'Services/UsersWS.svc/Delete': (call) => {
    const person = findToChange(call, call.body.number('userid'))
    if (!person.isContact) throw forbidden(`${person.name} has an account, which stays.`)
    if (person.cards.size) {
      throw new ServerError(`${person.name} still has a visitor’s card. Please take it back first.`)
    }
    call.organisation.people.delete(person.id)
    return {}
  },
  'Services/UsersWS.svc/SaveProfilePicture': (call) => {
    const person = findToChange(call, call.body.number('userid'))
    person.picture = readPicture(call.body.text('picture'))
    person.changed = Date.now()
    return {}
  },
  'Services/UsersWS.svc/DeleteProfilePicture': (call) => {
    const person = findToChange(call, call.body.number('userId'))
    person.picture = undefined
    // Some people start with this flag set but no uploaded picture, so clearing the picture alone
    // would leave the flag on.
    person.hasPicture = false
    person.changed = Date.now()
    return {}
  },

  'webapi/organisations/getorganisations': ({ organisation }) =>
    [...organisation.organisations].map(([id, name]) => ({ id, name })),
  'webapi/organisations/saveorganisation': ({ organisation, body }) => {
    const name = body.text('name').trim()
    if (!name) throw new ServerError('An organisation needs a name.')
    const { organisations } = organisation
    const known = [...organisations].find(([, other]) => other === name)
    // A known name gives its existing id, so saving it twice adds nothing. A new one gets the
    // count plus one, which is free as long as the ids run from 1 without gaps: after 3 comes 4.
    const id = known?.[0] ?? organisations.size + 1
    organisations.set(id, name)
    return { id, name }
  },
  'webapi/users/registerpushnotification': ({ me, body }) => {
    const token = body.record('fcm').text('registrationtoken')
    if (!token) throw new ServerError('This phone sent no address for notifications.')
    // As this is a set, a phone that registers again with the same token is kept once.
    me.pushTokens.add(token)
    return {}
  },
}

/** Colleagues, public contacts and one's own. */
function everybodyFor({ organisation, me }: Call) {
  return [...organisation.people.values()].filter(({ owner }) => !owner || owner === me.id)
}

function light(person: Person, { organisation, url }: Call) {
  return lightPerson(person, organisation, url.origin)
}

function byIds({ organisation, body }: Call) {
  // Unknown ids are left out, so the result can be shorter than the request.
  return body.numbers('userids').flatMap((id) => organisation.people.get(id) ?? [])
}

function mayChange({ me }: Call, person: Person) {
  const isAdministrator = me.groups.includes(ADMINISTRATORS)
  // An account can be changed only by the person who has it, not even by administrators, whose
  // extra right covers contacts alone.
  return person === me || person.owner === me.id || (isAdministrator && person.isContact)
}

function findToChange(call: Call, id: number) {
  const person = call.organisation.people.get(id)
  if (!person) throw notFound('This person is not known here any more.')
  if (!mayChange(call, person)) throw forbidden(`You can’t change ${person.name}’s record.`)
  return person
}

/** Creates a contact if the id is -1 or missing; otherwise updates the fields that were sent. */
function save(call: Call) {
  const { organisation, body, me } = call
  // The id is read only if userId is 0. A userId of -1 is truthy, so it stays and leads to a new
  // contact.
  const id = body.number('userId') || body.number('id')
  const name = body.text('name').trim()
  const email = body.text('email').trim()
  // An update may leave the name out, as the old one is then kept.
  if (id <= 0 && !name) throw new ServerError('A contact needs a name.')
  if (email && !/^\S+@\S+$/.test(email))
    throw new ServerError(`“${email}” is not an email address.`)

  // A new contact belongs to the caller. Its id is one above the highest in use and at least
  // 900,002, which keeps it apart from colleagues, who are numbered from 1.
  const person =
    id > 0
      ? findToChange(call, id)
      : createPerson({
          id: Math.max(firstContactId, ...organisation.people.keys()) + 1,
          name,
          email,
          organisationid: 0,
          isContact: true,
          owner: me.id,
        })
  // Needed for a new contact; a known person is just set to the same object again.
  organisation.people.set(person.id, person)
  person.name = name || person.name
  // An email that is sent empty clears the address, unlike an empty name.
  if (body.has('email')) person.email = email
  if (body.has('email') || body.has('emails')) {
    // The main address goes first, since the first one is the default. With a as the email and b,
    // a as the list, the result is a, b.
    person.emails = unique([person.email, ...addressesIn(body, 'emails', 'email')])
  }
  if (body.has('phone') || body.has('phones')) {
    person.numbers = unique([body.text('phone').trim(), ...addressesIn(body, 'phones', 'number')])
  }
  // An unknown organisation is ignored, and a new contact then keeps 0.
  if (organisation.organisations.has(body.number('organisationid'))) {
    person.organisationid = body.number('organisationid')
  }
  if (body.has('delegateTo')) {
    person.delegateTo = body.numbers('delegateTo').filter((to) => organisation.people.has(to))
  }
  // People save their own records here too, so without the administrator check they could grant
  // themselves rights. Contacts have no account, and their groups stay as they are.
  if (body.has('groups') && me.groups.includes(ADMINISTRATORS) && !person.isContact) {
    const known = userGroups.map(({ groupid }) => groupid)
    person.groups = body.numbers('groups').filter((group) => known.includes(group))
  }
  person.changed = Date.now()
  return fullPerson(person, organisation, call.url.origin)
}

function unique(texts: string[]) {
  // Drops empty texts as well as repeated ones, and keeps the order of first appearance.
  return [...new Set(texts.filter(Boolean))]
}
