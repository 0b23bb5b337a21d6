/*
 * Watches a group and a span of days, and reads the share for them through `readShare`, which
 * takes several groups in one request.
 */
import { shallowRef, watch } from 'vue'
import { COLLAB_GROUP_TYPES } from '@/core/codes'
import { toServerIsoString } from '@/core/dates/dates'
import type { WallClock } from '@/core/dates/clocks'
import { endOfDay } from '@/core/dates/calendar'
import { getCollabGroupInOffice } from '@/core/endpoints/groups'
import type { CollabGroup } from '@/core/records/people/collabGroup'
import { delegateAuthHeader } from '@/core/server/transport'
import { gatheredBySpan } from '../presence/gatheredBySpan'

interface Question {
  group: CollabGroup
  /** The first day. Without it, no request is made. */
  first?: WallClock
  last?: WallClock
}

/**
 * One answer serves all the groups passed in; the function returned picks each group's row, giving
 * undefined if there is none. The last day is included up to its end.
 */
const readShare = gatheredBySpan(async (groups: CollabGroup[], first, last) => {
  const rows = await getCollabGroupInOffice(
    groups.map(({ collabgroupid, grouptype }) => ({ collabgroupid, collabgrouptype: grouptype })),
    toServerIsoString(first),
    toServerIsoString(endOfDay(last)),
    delegateAuthHeader(),
  )
  return (group) =>
    rows.find(({ collabgroupid }) => collabgroupid === group.collabgroupid)?.percentinoffice
})

/** The percentage of a group's members in the office; undefined for public groups. */
export function useOfficeShare(question: () => Question) {
  const percent = shallowRef<number>()
  let latest = 0

  watch(
    () => {
      // Compares days as text, so a new date object or another time on the same day causes no
      // request. A missing `last` counts as `first`.
      const { group, first, last = first } = question()
      return [group.collabgroupid, first?.toDateString(), last?.toDateString()].join()
    },
    async () => {
      const mine = ++latest
      const { group, first, last } = question()
      // Cleared before any return, so an old percentage never stands beside a new question.
      percent.value = undefined
      if (!first || group.grouptype === COLLAB_GROUP_TYPES.PUBLIC) return
      const answer = await readShare(group, first, last)
      // Drops an answer that a later question has overtaken.
      if (mine === latest) percent.value = answer
    },
    { immediate: true },
  )

  return percent
}
