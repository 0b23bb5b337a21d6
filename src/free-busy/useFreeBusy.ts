import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { getOutlookAvailability, type FreeBusyResult } from '@/core/endpoints/people'
import { EXCHANGE_AVAILABILITY_STATUS } from '@/core/codes'
import { alreadyBooked, freeBusyRequests, type FreeBusyQuestion } from './freeBusyRequests'

/** The debounce delay of the request, in milliseconds. */
const PAUSE = 500

const { AVAILABLE, BUSY, UNKNOWN } = EXCHANGE_AVAILABILITY_STATUS

/** People's free/busy status for a time range; reloads when the question changes. */
export function useFreeBusy(question: () => FreeBusyQuestion) {
  /** Empty while loading, after a failure, and when no request is made. */
  const answers = shallowRef<readonly FreeBusyResult[]>([])
  let timer: ReturnType<typeof setTimeout> | undefined
  let latest = 0

  watch(
    () => JSON.stringify(freeBusyRequests(question())),
    () => {
      const mine = ++latest
      clearTimeout(timer)
      answers.value = []
      const requests = freeBusyRequests(question())
      if (!requests.length) return
      timer = setTimeout(async () => {
        const arrived = await Promise.all(
          // On failure, show no free/busy information.
          requests.map((body) => getOutlookAvailability(body).catch(() => [])),
        )
        if (mine === latest) answers.value = arrived.flat()
      }, PAUSE)
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    latest++
    clearTimeout(timer)
  })

  return computed(() => combined(answers.value, alreadyBooked(question())))
}

/** Members were asked about a part of the time only: they can turn out to be busy, but not free. */
function combined(answers: readonly FreeBusyResult[], members: readonly number[]): FreeBusyResult {
  const rows = answers.flatMap((answer) => Object.entries(answer.users))
  const users: FreeBusyResult['users'] = Object.fromEntries([
    ...rows.map(([id, status]) => [id, members.includes(Number(id)) ? UNKNOWN : status] as const),
    ...rows.filter(([, status]) => status === BUSY),
  ])
  const count = (wanted: number) =>
    Object.values(users).filter((status) => status === wanted).length
  return {
    users,
    counts: { [AVAILABLE]: count(AVAILABLE), [BUSY]: count(BUSY), [UNKNOWN]: count(UNKNOWN) },
  }
}

/** Whether anybody is busy or, with `includeAvailable`, free. */
export function hasAvailabilityToShow(result?: FreeBusyResult, includeAvailable = false) {
  const counts = result?.counts
  return !!counts && (counts[BUSY] > 0 || (includeAvailable && counts[AVAILABLE] > 0))
}
