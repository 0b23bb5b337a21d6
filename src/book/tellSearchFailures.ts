/*
 * Watches the booking's failed step and turns each failure into a dialog, whose buttons send the
 * user's decision back to the search machine.
 */
import { watch } from 'vue'
import { useIntlStore } from '@/session/intlStore'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import type { SearchStep } from './searchMachine'
import type { Booking } from './useBooking'

const titles: Record<SearchStep, string> = {
  search: 'outlookui.reload-locations-fail',
  more: 'outlookui.load-more-locations-fail',
  availability: 'mobile.book.check-location-availability-fail',
  'layer rules': 'outlookui.load-locations-fail',
}

/** Shows an error dialog with Retry and Cancel when a search step fails. */
export function tellSearchFailures(booking: Booking) {
  const { t } = useIntlStore()
  watch(
    () => booking.failedStep,
    (step) => {
      // The step also changes to undefined when the machine leaves its failed state.
      if (!step) return
      // Results outlive a restarted search, so they are missing only until a first reply has
      // arrived.
      const isFirst = step === 'search' && !booking.results
      // Cancel can't skip a failed 'search' step: the machine then stays failed until a retry or
      // new criteria.
      useOperationHandlerStore().failOperation({
        title: t(isFirst ? 'outlookui.preload-locations-fail' : titles[step]),
        errorObj: booking.failure,
        buttons: [
          {
            typeStyle: 'secondary',
            buttonText: t('common.cancel'),
            action: booking.goOnWithout,
          },
          { buttonText: t('common.retry'), action: booking.retry },
        ],
      })
    },
  )
}
