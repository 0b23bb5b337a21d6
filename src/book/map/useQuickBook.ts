import { computed, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { go } from '@/core/navigation'
import { storedLaunchPage } from '@/profile/launchPage'
import { leaveSaved } from '@/saving/tellSaved'
import { useDirectSave } from '@/saving/useDirectSave'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import type { Booking } from '../useBooking'

const SAVING = 'quick-book'

/** Books one fixed place at the searched time. Create a new instance for another place or time. */
export function useQuickBook(booking: Booking, locationId: number) {
  const operations = useOperationHandlerStore()
  const saving = useDirectSave()
  const state = ref<'checking' | 'ready' | 'refused' | 'booked'>('checking')

  saving
    .isAllowed(booking.reservationAt([locationId]))
    // If the check fails, enable the button: the save runs the rules again.
    .catch(() => true)
    .then((isAllowed) => (state.value = isAllowed ? 'ready' : 'refused'))

  async function book() {
    const reservation = booking.reservationAt([locationId])
    const end = await saving.save(reservation)
    if (end === 'refused') state.value = end
    // Otherwise, the place may be free the next time, so the button stays enabled.
    if (typeof end === 'string') return
    state.value = 'booked'
    leaveSaved(reservation.utcstartdate)
    // The booking is saved, so a failed navigation is only logged.
    await go({ name: storedLaunchPage() ?? 'authenticated.agenda' }, { replace: true }).catch(
      console.error,
    )
  }

  // Hide the blocking spinner while a dialog is open, or it would cover the dialog.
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
