import type { ReservationOccurrence } from '@/core/records/reservation'
import { useSettingsStore } from '@/profile/settingsStore'
import { onlineMeetings } from './allowedActions'
import { useReservationSummaryStore } from './reservationSummaryStore'
import { useIntlStore } from '@/session/intlStore'

type Row = [
  isPossible: boolean,
  icon: string,
  text: string,
  act: (reservation: ReservationOccurrence) => unknown,
  opensWindow?: boolean,
]

/** All that the person can do with a reservation now, what takes it away last. */
export function reservationOptions(reservation: ReservationOccurrence) {
  const { t } = useIntlStore()
  const { timeIntervalResolution } = useSettingsStore()
  const summary = useReservationSummaryStore()
  const may = summary.slideUpOptionsValidation(reservation)
  const mayExtend = summary.isExtendValid(reservation)
  const hasPlaceToRelease = reservation.locations.length > 0 && !reservation.terminated

  const rows: Row[] = [
    [may.isCheckInValid, 'check-circle-outline', t('common.checkin'), summary.checkIn],
    [may.isCheckOutValid, 'location-exit', t('common.checkout'), summary.checkOut],
    ...[timeIntervalResolution, 2 * timeIntervalResolution].map((minutes): Row => {
      const text = t('mobile.reservation.extend', { minutes })
      return [mayExtend, 'clock-outline', text, () => summary.extend(reservation, minutes)]
    }),
    [may.isAcceptValid, 'thumb-up-outline', t('common.accept'), summary.accept],
    [may.isDeclineValid, 'thumb-down-outline', t('common.decline'), summary.decline],
    [may.isEnrollValid, 'account-plus-outline', t('common.enrol'), summary.enrol],
    [
      may.isConfirmAttendanceValid,
      'account-check-outline',
      t('mobile.confirmattendance'),
      summary.confirmAttendance,
    ],
    [may.isApproveValid, 'check-decagram', t('outlookui.reservation.approve-btn'), summary.approve],
    ...onlineMeetings(reservation).map(({ title, url }): Row => {
      const text = t('mobile.cta-texts.meet-on', { serviceTitle: title })
      const join = () => summary.joinOnlineMeeting(reservation, url)
      return [may.isJoinOnlineMeetingValid, 'video-outline', text, join, true]
    }),
    [
      may.isReleaseValid && hasPlaceToRelease,
      'undo-variant',
      t('mobile.reservation.release'),
      summary.release,
    ],
    [may.isDeleteValid, 'trash-can-outline', t('common.delete'), summary.delete],
  ]
  return rows.flatMap(([isPossible, icon, text, act, opensWindow]) =>
    isPossible
      ? [{ icon, text, run: () => act(reservation), opensWindow, isDanger: act === summary.delete }]
      : [],
  )
}
