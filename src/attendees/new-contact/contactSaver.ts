import {
  getFullManagedUsers,
  getOrganisations,
  saveContact,
  saveNewOrganisation,
  userSave6,
  type Person,
} from '@/core/endpoints/people'
import type { UserRecord } from '@/core/records/people/user'
import { delegateAuthHeader, isAnswerLost, NoAnswerError } from '@/core/server/transport'
import { createOnce, type Creation } from '@/saving/createOnce'

export interface ContactRequest {
  name: string
  email: string
  emails: string[]
  phone: string
  phones: string[]
  organisationid?: number
}

/** What the form has sent so far; kept so that a retry creates no duplicates. */
export interface ContactProgress {
  creation?: Creation<ContactRequest, Person>
  /** The name of the last new organisation that was sent. */
  sentOrganisation?: string
}

/** Saves a contact, the given one or a new one, so that neither it nor its organisation is made twice. */
export function contactSaver(contact?: UserRecord, former: ContactProgress = {}) {
  const creator = createOnce(
    findContact,
    contact?.id ? { made: { ...contact, id: contact.id } } : former.creation,
  )
  let { sentOrganisation } = former

  function save(request: ContactRequest) {
    return creator.save(request, async (made) => {
      const saved = made
        ? await saveContact({ ...request, userId: made.id, username: made.username ?? '' })
        : await userSave6({ ...request, userId: -1 })
      return saved?.id ? saved : undefined
    })
  }

  async function makeOrganisation(name: string) {
    const findMade = async () => (await getOrganisations()).find((other) => other.name === name)
    const made = sentOrganisation === name && (await findMade())
    if (made) return made
    sentOrganisation = name
    try {
      const answer = await saveNewOrganisation({ name }, delegateAuthHeader())
      // The contact must not be saved without it.
      if (!answer?.id) throw new NoAnswerError(200)
      return answer
    } catch (error) {
      if (!isAnswerLost(error)) throw error
      const found = await findMade().catch(console.warn)
      if (found) return found
      // Throw a copy, which isn't marked as an unknown outcome: the contact was never sent.
      throw error instanceof Error ? new Error(error.message) : { ...(error as object) }
    }
  }

  /** Undefined until a new contact or organisation has been sent. */
  function progress(): ContactProgress | undefined {
    const creation = contact?.id ? undefined : creator.progress()
    const isBegun = sentOrganisation || creation?.made || creation?.unanswered
    return isBegun ? { creation, sentOrganisation } : undefined
  }

  return { save, makeOrganisation, progress }
}

async function findContact({ name, email, phone }: ContactRequest) {
  const contacts = await getFullManagedUsers()
  return contacts.findLast(
    (contact) =>
      contact.name === name && (contact.email ?? '') === email && (contact.number ?? '') === phone,
  )
}
