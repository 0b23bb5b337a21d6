/*
 * Turns the contacts and groups that a script suggests into one list, keyed by prefixed ids so
 * that contact 3 and group 3 stay apart.
 */
import { suggestionsIn, type Suggestion } from '../widgets/suggestionsIn'
import type { PeopleUid } from './chatPeople'

interface SuggestedPeople extends Suggestion {
  uid: PeopleUid
}

/** Parses a script's suggestions, people before groups. Of duplicates, the last one wins. */
export function suggestedPeople(data: unknown): SuggestedPeople[] {
  const { contacts, collabgroups } = (data ?? {}) as { contacts?: unknown; collabgroups?: unknown }
  const all: SuggestedPeople[] = [
    ...suggestionsIn(contacts).map((one) => ({ ...one, uid: `contact-${one.id}` as const })),
    ...suggestionsIn(collabgroups).map((one) => ({ ...one, uid: `group-${one.id}` as const })),
  ]
  // A repeated key keeps its first position in a Map but takes the last value.
  return [...new Map(all.map((one) => [one.uid, one])).values()]
}
