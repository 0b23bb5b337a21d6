import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { parseScannedUrl, SCAN_ACTIONS, type ScannedUrlAction } from '@/core/appLinks'
import { onCacheReset } from '@/core/caches/cacheResets'
import { convertDateToASPNET, toServerIsoString } from '@/core/dates/dates'
import { useInternalApiStore } from '@/core/internalApiStore'
import { onlyLocation } from '@/reservations/onlyLocation'

/** The reservation that a link names. */
export interface LinkedReservation {
  id: string
  occurrenceDate: Date
  attendees: readonly { userid?: number }[]
  locations: readonly number[]
  /** The occurrence that was asked for within a series. */
  requestedID?: string
  requestedOccurrenceDate?: Date
}

/** Does at once what an action link asks for: no rules, no dialogs. */
export const useSummaryActionsStore = defineStore('summary-actions', () => {
  /** The link; empty when it was none. */
  const obj = shallowRef<Partial<ScannedUrlAction>>({})

  function convertURLToObj(url: string) {
    obj.value = parseScannedUrl(url) ?? {}
  }

  async function executeAppropriateAction(
    reservation: LinkedReservation,
    userId: number,
  ): Promise<unknown> {
    const api = useInternalApiStore()
    const occurrence = {
      reservationId: reservation.requestedID ?? reservation.id,
      occurrenceDate: convertDateToASPNET(actedOnDate(reservation)),
    }
    switch (obj.value.action) {
      case SCAN_ACTIONS.CHECK_IN:
        return api.checkInReservation({
          ...occurrence,
          latitude: 0,
          longitude: 0,
          moveStart: false,
        })
      case SCAN_ACTIONS.APPROVE:
        return api.approveReservation(occurrence)
      case SCAN_ACTIONS.CONFIRM_ATTENDANCE:
        return api.confirmAttendanceInReservation({ reservationId: occurrence.reservationId })
      case SCAN_ACTIONS.END_NOW:
        return api.endNowReservation(occurrence)
      case SCAN_ACTIONS.ENROL:
        return enrol(reservation, userId)
    }
    return undefined
  }

  async function enrol(reservation: LinkedReservation, userId: number): Promise<unknown> {
    const { id, attendees, locations } = reservation
    if (attendees.some(({ userid }) => userid === userId)) return undefined
    const api = useInternalApiStore()
    const [user] = await api.getUserById([userId])
    if (!user) return undefined
    return api.enrol({
      occurrencedate: toServerIsoString(actedOnDate(reservation)),
      reservationid: id,
      locationid: onlyLocation(locations),
    })
  }

  function resetCache() {
    obj.value = {}
  }
  onCacheReset('summary-actions', resetCache)

  return { obj, convertURLToObj, executeAppropriateAction, enrol, resetCache }
})

function actedOnDate({ occurrenceDate, requestedID, requestedOccurrenceDate }: LinkedReservation) {
  return (requestedID && requestedOccurrenceDate) || occurrenceDate
}
