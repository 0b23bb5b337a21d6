import { computed } from 'vue'
import {
  ATTENDEE_LOCATION,
  ATTENDEE_SPECIFIED_LOCATION,
  MIN_DATE,
  RESERVATION_TYPE_FLAGS,
} from '@/core/codes'
import { startOfDay } from '@/core/dates/calendar'
import { toServerIsoString } from '@/core/dates/dates'
import { setReservationAttendance } from '@/core/endpoints/reservationChanges'
import type { Attendee } from '@/core/records/people/attendee'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserStore } from '@/people/userStore'
import { useUserstatusStore } from '@/people/userstatusStore'
import { occurrenceKey } from '@/reservation-actions/occurrenceKey'
import { useIntlStore } from '@/session/intlStore'
import { saveFailure } from '@/session/saveFailure'
import { useServerClockStore } from '@/session/serverClockStore'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'

type Attendance = Required<Pick<Attendee, 'physicallocation' | 'locationid'>>

/** The save in progress for each attendee record. */
const savings = new WeakMap<Attendee, Promise<boolean>>()

/** Where the user attends a reservation: at one of its places, or remotely. */
export function useAttendance(reservation: () => ReservationOccurrence | undefined) {
  const { PHYSICAL, REMOTE } = ATTENDEE_LOCATION
  const { t } = useIntlStore()

  const attendee = computed(() =>
    reservation()?.attendees.find(({ userid }) => userid === useUserStore().targetUserId),
  )
  const isRemote = computed(() => attendee.value?.physicallocation === REMOTE)
  const canAttend = computed(() => {
    const occurrence = reservation()
    if (!occurrence || !attendee.value) return false
    const { utcenddate, enddate, reservationtype } = occurrence
    const isOver = (utcenddate ?? (enddate as Date)) < useServerClockStore().utcnow
    const isPermanent = (reservationtype & RESERVATION_TYPE_FLAGS.PERMANENT) !== 0
    return !isOver && !isPermanent
  })

  /** Updates optimistically; of several quick choices the last wins. Calls `onSaved` once saved. */
  async function choose(wanted: Attendance, onSaved?: () => void) {
    const [entry, occurrence] = [attendee.value, reservation()]
    if (!entry || !occurrence) return
    const before = attendanceOf(entry)
    Object.assign(entry, wanted)
    let saving = savings.get(entry)
    if (!saving) {
      saving = save(occurrence, entry, before, onSaved).finally(() => savings.delete(entry))
      savings.set(entry, saving)
    }
    if (await saving) onSaved?.()
  }

  async function save(
    occurrence: ReservationOccurrence,
    entry: Attendee,
    before: Attendance,
    onSaved?: () => void,
  ) {
    const { id, startdate } = occurrence
    const { occurrenceDate } = occurrenceKey(occurrence)
    let saved = before
    for (;;) {
      const wanted = attendanceOf(entry)
      const isLast = () => isSame(attendanceOf(entry), wanted)
      try {
        await setReservationAttendance({
          physicallocation: wanted.physicallocation,
          occurrencedate: occurrenceDate ? toServerIsoString(occurrenceDate) : MIN_DATE,
          reservationid: id,
          locationid: wanted.locationid,
          userid: Number(entry.userid),
        })
        saved = wanted
        if (!isLast()) continue
        await readStatusAgain(startdate)
        if (isLast()) return true
      } catch (errorObj) {
        if (!isLast()) continue
        const putBack = () => Object.assign(entry, saved)
        useOperationHandlerStore().failOperation({
          title: saveFailure(errorObj, 'mobile.reservation.error').title,
          errorObj,
          buttons: [
            { typeStyle: 'tertiary', buttonText: t('common.cancel'), action: putBack },
            {
              buttonText: t('common.retry'),
              action() {
                putBack()
                void choose(wanted, onSaved)
              },
            },
          ],
        })
        return false
      }
    }
  }

  return {
    attendee,
    isRemote,
    canAttend,
    attendAt: (locationid: number, onSaved?: () => void) =>
      choose({ physicallocation: PHYSICAL, locationid }, onSaved),
    switchRemote: () =>
      choose(
        isRemote.value
          ? { physicallocation: PHYSICAL, locationid: reservation()?.locations[0] ?? 0 }
          : { physicallocation: REMOTE, locationid: ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED },
      ),
  }
}

function attendanceOf({ physicallocation, locationid }: Attendee): Attendance {
  return {
    physicallocation: physicallocation ?? ATTENDEE_LOCATION.LEGACY,
    locationid: locationid ?? ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED,
  }
}

function isSame(a: Attendance, b: Attendance) {
  return a.physicallocation === b.physicallocation && a.locationid === b.locationid
}

/** Reloads the day's work status, since attendance decides whether the user is in the office. */
async function readStatusAgain(date: Date) {
  const day = startOfDay(date)
  const { resetCacheForDate, getUserStatus } = useUserstatusStore()
  resetCacheForDate(day.getTime())
  await getUserStatus(day, day)
}
