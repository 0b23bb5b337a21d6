import { computed, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { go } from '@/core/navigation'
import { storedLaunchPage } from '@/profile/launchPage'
import { leaveSaved } from '@/saving/tellSaved'
import { useDirectSave } from '@/saving/useDirectSave'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import type { Booking } from '../useBooking'

const SAVING = 'quick-book'

/** Books one place at the time that is searched for, and nothing else: make a new one for another. */
export function useQuickBook(booking: Booking, locationId: number) {
  const operations = useOperationHandlerStore()
  const saving = useDirectSave()
  const state = ref<'checking' | 'ready' | 'refused' | 'booked'>('checking')

  saving
    .isAllowed(booking.reservationAt([locationId]))
    // Whoever presses hears more of it.
    .catch(() => true)
    .then((isAllowed) => (state.value = isAllowed ? 'ready' : 'refused'))

  async function book() {
    const reservation = booking.reservationAt([locationId])
    const end = await saving.save(reservation)
    if (end === 'cancelled') return
    state.value = end === 'refused' ? 'refused' : 'booked'
    if (end === 'refused') return
    leaveSaved(reservation.utcstartdate)
    // It is booked, whatever becomes of the way on.
    await go({ name: storedLaunchPage() ?? 'authenticated.agenda' }, { replace: true }).catch(
      console.error,
    )
  }

  // A question must not lie under it.
  watch(
    () => saving.isRunning && !saving.isAsking,
    (isBlocked) => {
      if (isBlocked) operations.startOperation(SAVING, 'spinner')
      else operations.successOperation(SAVING)
    },
  )
  onScopeDispose(() => operations.successOperation(SAVING))

  return proxyRefs({
    saving,
    isBusy: computed(() => state.value === 'checking' || saving.isRunning),
    isRefused: computed(() => state.value === 'refused'),
    canBook: computed(() => state.value === 'ready' && !saving.isRunning),
    book,
  })
}
