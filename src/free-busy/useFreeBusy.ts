import { onScopeDispose, shallowRef, watch } from 'vue'
import { isSameDate } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { toServerIsoString } from '@/core/dates/dates'
import { getOutlookAvailability, type FreeBusyResult } from '@/core/endpoints/people'
import { EXCHANGE_AVAILABILITY_STATUS } from '@/core/codes'

/** The debounce delay of the request, in milliseconds. */
const PAUSE = 500

const { AVAILABLE, BUSY, UNKNOWN } = EXCHANGE_AVAILABILITY_STATUS

/** The result while loading, after a failure, and when no request is made. */
const nothingKnown: FreeBusyResult = {
  users: {},
  counts: { [AVAILABLE]: 0, [BUSY]: 0, [UNKNOWN]: 0 },
}

export interface FreeBusyQuestion {
  userIds: readonly number[]
  startDate: WallClock
  endDate: WallClock
  /** The organisation allows free/busy look-ups, and the caller needs one. */
  isEnabled: boolean
}

/** People's free/busy status for a time range; reloads when the question changes. */
export function useFreeBusy(question: () => FreeBusyQuestion) {
  const result = shallowRef(nothingKnown)
  let timer: ReturnType<typeof setTimeout> | undefined
  let latest = 0

  function request() {
    const { userIds, startDate, endDate, isEnabled } = question()
    if (!isEnabled || !userIds.length || !isSameDate(startDate, endDate)) return undefined
    const datefrom = toServerIsoString(startDate)
    return { userids: [...userIds], datefrom, dateto: toServerIsoString(endDate) }
  }

  watch(
    () => JSON.stringify(request()),
    () => {
      const mine = ++latest
      clearTimeout(timer)
      result.value = nothingKnown
      const body = request()
      if (!body) return
      timer = setTimeout(async () => {
        // On failure, show no free/busy information.
        const answer = await getOutlookAvailability(body).catch(() => nothingKnown)
        if (mine === latest) result.value = answer
      }, PAUSE)
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    latest++
    clearTimeout(timer)
  })

  return result
}

/** Whether anybody is busy or, with `includeAvailable`, free. */
export function hasAvailabilityToShow(result?: FreeBusyResult, includeAvailable = false) {
  const counts = result?.counts
  return !!counts && (counts[BUSY] > 0 || (includeAvailable && counts[AVAILABLE] > 0))
}
