/*
 * Keeps a draft of the chosen ids apart from the reservations found for them. `add` changes the
 * draft at once and then looks for the newcomers; answers, whether loaded here or passed in by the
 * owner, are merged into `rows` by user id. Removing somebody leaves their row in place. Requests
 * under way are kept in `sought`, and the latest failure carries its own retry.
 */
import { computed, proxyRefs, ref, shallowReactive, shallowRef, watch } from 'vue'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { findColleagues } from '@/core/endpoints/people'
import type { FoundColleague } from '@/core/records/people/foundColleague'
import type { ChosenColleagues } from '../chosenColleagues'
import { tellNotFound } from './tellNotFound'

/** The working list of a panel. */
export type ColleagueList = ReturnType<typeof useChosenColleagues>

interface Given {
  colleagues: ChosenColleagues
  /** Their reservations that day; loaded here if omitted. */
  usersReservationsData?: readonly FoundColleague[]
  date: Date
  onHighlight?: unknown
}

/** An editable copy of a list of colleagues, and their reservations that day. */
export function useChosenColleagues(given: Given) {
  // Copied, so that edits don't reach the owner's arrays. Later changes to `given.colleagues`
  // don't alter the draft, but `hasColleaguesChanges` compares with them.
  const { users, groups } = given.colleagues
  const chosen = ref<ChosenColleagues>({ users: [...users], groups: [...groups] })
  const rows = shallowReactive(new Map<number, FoundColleague>())
  const sought = shallowReactive(new Set<ChosenColleagues>())
  const failure = shallowRef<{ error: unknown; retry: () => void }>()

  /** A person's latest response wins, but their group ids accumulate across responses. */
  function take(found: readonly FoundColleague[]) {
    for (const row of found) {
      const before = rows.get(row.userid)?.collabgroupids ?? []
      const collabgroupids = [...new Set([...before, ...row.collabgroupids])]
      rows.set(row.userid, { ...row, collabgroupids })
    }
  }

  async function ask({ users: userids, groups: collabgroupids }: ChosenColleagues) {
    if (!userids.length && !collabgroupids.length) return []
    const from = startOfDay(given.date)
    // Covers the whole day whatever the time in `date`: 23:30 on 9 June asks from midnight that
    // day to midnight on the 10th.
    const found = await findColleagues({ from, to: addDays(from, 1), userids, collabgroupids })
    take(found)
    return found
  }

  /** Loads their reservations. If `onHighlight` is set, a toast names those who have none. */
  async function lookFor(
    whom: ChosenColleagues,
    onFound?: (found: readonly FoundColleague[]) => void,
  ) {
    failure.value = undefined
    sought.add(whom)
    try {
      const found = await ask(whom)
      // Not awaited, so loading names for the toast doesn't hold up `onFound`.
      if (given.onHighlight) void tellNotFound(found)
      onFound?.(found)
    } catch (error) {
      failure.value = { error, retry: () => void lookFor(whom, onFound) }
    } finally {
      sought.delete(whom)
    }
  }

  function add(whom: ChosenColleagues) {
    // Removing first prevents duplicates and moves people already listed to the front. Adding [2,
    // 3] to [4, 2] leaves [4], then gives [3, 2, 4].
    remove(whom)
    chosen.value = {
      users: [...whom.users.toReversed(), ...chosen.value.users],
      groups: [...whom.groups.toReversed(), ...chosen.value.groups],
    }
    void lookFor(whom)
  }

  function remove({ users, groups }: ChosenColleagues) {
    chosen.value = {
      users: chosen.value.users.filter((id) => !users.includes(id)),
      groups: chosen.value.groups.filter((id) => !groups.includes(id)),
    }
  }

  watch(
    () => given.usersReservationsData,
    (found) => found && take(found),
    { immediate: true },
  )
  // A failure is only logged: the list works without the reservations.
  if (!given.usersReservationsData) ask(given.colleagues).catch(console.error)

  // Ignores order, so [2, 4] equals [4, 2]. Comparing lengths and one direction is enough as long
  // as neither list has duplicates.
  const isSame = (some: readonly number[], others: readonly number[]) =>
    some.length === others.length && others.every((id) => some.includes(id))

  return proxyRefs({
    chosen,
    rows,
    failure,
    hasColleaguesChanges: computed(
      () =>
        !isSame(chosen.value.users, given.colleagues.users) ||
        !isSame(chosen.value.groups, given.colleagues.groups),
    ),
    includes: (whom: ChosenColleagues) => holds(chosen.value, whom),
    // True only if a single request covers all of `whom`; ids spread over two requests don't
    // count.
    isSought: (whom: ChosenColleagues) => [...sought].some((others) => holds(others, whom)),
    add,
    remove,
    lookFor,
  })
}

/**
 * An empty `whom` is held by any list.
 */
function holds(list: ChosenColleagues, { users, groups }: ChosenColleagues) {
  return (
    users.every((id) => list.users.includes(id)) && groups.every((id) => list.groups.includes(id))
  )
}
