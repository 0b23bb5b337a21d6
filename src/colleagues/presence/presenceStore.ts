import { defineStore } from 'pinia'
import { shallowReactive, shallowRef } from 'vue'
import { isDayOnOrBefore, startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import type { UserStatus } from '@/core/codes'
import type { DayStatus } from '@/core/records/people/dayStatus'
import { useUserStore } from '@/people/userStore'
import { useUserstatusStore } from '@/people/userstatusStore'
import { onOtherPerson } from '@/session/onOtherPerson'
import { gatheredBySpan } from './gatheredBySpan'

/** Where somebody works on a day, or on several. */
export interface PresenceSummary {
  /** Without duplicates. */
  status: UserStatus[]
  /** The person has said so; it isn't just implied by reservations. */
  explicit: boolean
}

/** Caches colleagues' work status by person and date range. */
export const usePresenceStore = defineStore('presence', () => {
  // A new map for each session, so that a late response from an earlier one goes into the old map.
  const summaries = shallowRef(noSummaries())
  onOtherPerson(() => (summaries.value = noSummaries()))

  const readDays = gatheredBySpan(async (userids: number[], first, last) => {
    const answer = await useUserstatusStore().getContactStatus(userids, first, last)
    return (userid) => [...(answer.get(userid)?.values() ?? [])]
  })

  const keyOf = (userid: number, first: WallClock, last: WallClock) =>
    [userid, startOfDay(first).getTime(), startOfDay(last).getTime()].join(' ')

  /** Always reloads a colleague, whose plans may have changed. Simultaneous calls are batched. */
  async function read(userid: number, first: WallClock, last = first) {
    const into = summaries.value
    const isOwn = userid === useUserStore().targetUserId
    const days = isOwn
      ? await useUserstatusStore().getUserStatus(first, last)
      : ((await readDays(userid, first, last)) ?? [])
    into.set(keyOf(userid, first, last), summarise(days, isDayOnOrBefore(last, first)))
  }

  /** The cached summary; undefined until the first response. */
  function summaryOf(userid: number, first: WallClock, last = first) {
    return summaries.value.get(keyOf(userid, first, last))
  }

  return { read, summaryOf }
})

function noSummaries() {
  return shallowReactive(new Map<string, PresenceSummary>())
}

function summarise(days: readonly DayStatus[], isOneDay: boolean): PresenceSummary {
  return {
    status: [...new Set(days.flatMap(({ status }) => status))],
    explicit: isOneDay && days.some(({ status, explicit }) => status.length > 0 && explicit),
  }
}
