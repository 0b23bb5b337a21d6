import { useEventListener } from '@vueuse/core'
import { onBeforeUnmount } from 'vue'
import type { PageData } from '@/core/navigation'
import {
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import { forgetDraft, keepDraft, takeDraft } from '@/session/keptDraft'
import { RESTORE_LINK } from '@/session/sign-in/launchLink'
import { signedInPerson } from '@/session/onOtherPerson'

type FormData = PageData & { changes?: Partial<ReservationOccurrence> }

/**
 * Keeps what stands in the form for the next time that the page opens without being given anything:
 * phones drop pages in the background, and the server may end the session.
 */
export function keepUnsavedForm(read: () => FormData) {
  const person = signedInPerson()
  const keep = () => keepDraft(person, toText(read()))
  useEventListener(window, 'pagehide', keep)
  useEventListener(document, 'visibilitychange', () => {
    if (document.hidden) keep()
  })
  onBeforeUnmount(() => {
    // Whoever leaves the form otherwise, or signs out, isn't brought back to it.
    if (!signedInPerson() && localStorage.getItem(RESTORE_LINK)) keep()
    else forgetDraft()
  })
}

/** What the same person had in the form; only once. */
export function takeUnsavedForm(): FormData {
  const text = takeDraft()
  if (!text) return {}
  const { reservation, changes, lastSearchInfo, formId } = fromText(text) as FormData
  if (!reservation) return {}
  const changed = toTrackedReservation({ ...reservation, ...changes })
  return {
    reservation: toTrackedReservation(reservation),
    changes: Object.fromEntries(
      Object.keys(changes ?? {}).map((name) => [name, Reflect.get(changed, name)]),
    ),
    formId,
    lastSearchInfo: lastSearchInfo && {
      ...lastSearchInfo,
      // Somebody else may have taken them meanwhile.
      locations: lastSearchInfo.locations.map((row) => ({ ...row, available: false })),
    },
  }
}

const DATE = '$date'

function toText(value: unknown) {
  return JSON.stringify(withoutDates(value))
}

/** Records also leave their `toJSON` behind, which drops some of their fields. */
function withoutDates(value: unknown): unknown {
  if (value instanceof Date) return { [DATE]: value.getTime() }
  if (Array.isArray(value)) return value.map(withoutDates)
  if (typeof value !== 'object' || !value) return value
  return Object.fromEntries(
    Object.entries(value).map(([name, entry]) => [name, withoutDates(entry)]),
  )
}

function fromText(text: string): unknown {
  return JSON.parse(text, (_name, value) =>
    value && typeof value === 'object' && DATE in value ? new Date(value[DATE] ?? NaN) : value,
  )
}
