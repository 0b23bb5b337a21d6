/*
 * Turns an order's delivery setting into one translated sentence. A link without minutes gets a
 * set phrase; otherwise `deliveryTime` works out the clock time, which is formatted with the
 * culture's own pattern.
 */
import { formatTime } from '@/core/dates/formatTime'
import type { ServiceOrder } from '@/core/records/reservations/reservation'
import { DELIVERY_LINKS } from '@/core/records/reservations/service'
import { useIntlStore } from '@/session/intlStore'
import { deliveryTime, linkOf, type OrderedFor } from './serviceOrder'

/** "At the start", "At 14:45". */
export function deliveryTimeFeedback(order: ServiceOrder, reservation: OrderedFor): string {
  const { t } = useIntlStore()
  const link = linkOf(order)
  // A `servingtime` of 0 counts as none. Fixed orders must pass this by, since `withDelivery`
  // removes their `servingtime`.
  if (link !== DELIVERY_LINKS.FIXED && !order.servingtime)
    return t(
      link === DELIVERY_LINKS.AFTER_START
        ? 'edit-res.embedded.link-start-feedback'
        : 'edit-res.embedded.link-end-feedback',
    )
  const pattern = t('culture.calendars.standard.patterns.t')
  const formattedTime = formatTime(deliveryTime(order, reservation), pattern)
  return t('edit-res.embedded.link-fixed-feedback', { formattedTime })
}
