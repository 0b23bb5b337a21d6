import { defineStore } from 'pinia'
import { watch } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { addDays, isDayOnOrBefore, startOfDay, endOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { ATTENDEE_LOCATION, RECURRENCE_TYPES, USER_STATUS, type UserStatus } from '@/core/codes'
import { convertASPNETtoDate, parseServerDate, toServerIsoString } from '@/core/dates/dates'
import { deepFreeze } from '@/core/caches/deepFreeze'
import type { SavedReservation } from '@/core/endpoints/reservationChanges'
import * as workStatus from '@/core/endpoints/workStatus'
import type { DayStatus, StatusUpdate } from '@/core/records/people/dayStatus'
import { recordsById } from '@/core/caches/recordsById'
import { delegateAuthHeader, isAnswerLost, type ServerError } from '@/core/server/transport'
import { useUserStore } from './userStore'
import { DAYS_AT_ONCE, gatheredDays } from './gatheredDays'

/** A change of the status on one day. */
type Change = Omit<StatusUpdate, 'date' | 'buildingid' | 'includebuildingids'> & {
  date: WallClock
  buildingid?: number | null
}

/** The daily work status of the target user (the one being acted for) and of colleagues. */
export const useUserstatusStore = defineStore('userstatus', () => {
  const readDay = gatheredDays(readSpan, dayOf)
  const days = recordsById((day) => readDay(Number(day)))
  const contactReads = new Map<string, ReturnType<typeof readContacts>>()
  onCacheReset('userstatus', days.forgetAll)
  watch(() => useUserStore().targetUserId, days.forgetAll, { flush: 'sync' })

  async function readSpan(first: WallClock, last: WallClock) {
    const body = { ...spanOf(first, last), includebuildingids: true }
    const records = await workStatus.getUserStatus(body, delegateAuthHeader())
    return records.map(deepFreeze)
  }

  /** Both ends included. Days that could not be read are left out. */
  async function getUserStatus(first: WallClock, last: WallClock): Promise<DayStatus[]> {
    const wanted: Promise<DayStatus | null>[] = []
    for (let day = startOfDay(first); isDayOnOrBefore(day, last); day = addDays(day, 1))
      wanted.push(days.loadById(day.getTime()))
    return (await Promise.all(wanted)).filter((record) => record !== null)
  }

  /**
   * Loads from the week before the date's month to the same month `yearsAhead` years later. The
   * chunks load one at a time, so that a day requested meanwhile doesn't queue behind them all.
   */
  async function getUserStatusForMonth(yearsAhead: number, date: WallClock = new Date()) {
    const [year, month] = [date.getFullYear(), date.getMonth()]
    const end = new Date(year + yearsAhead, month, 31)
    const known: DayStatus[] = []
    for (
      let first = new Date(year, month, -7);
      first <= end;
      first = addDays(first, DAYS_AT_ONCE)
    ) {
      const last = addDays(first, DAYS_AT_ONCE - 1)
      known.push(...(await getUserStatus(first, last < end ? last : end)))
    }
    return known
  }

  /** The cached status of the day that contains `time`. Reactive. */
  function getCache(time: number): DayStatus | null {
    return days.getCached(midnight(time))
  }

  /** A map from user id to that user's statuses, keyed by each day's midnight timestamp. */
  function getContactStatus(userids: number[], first: WallClock, last: WallClock) {
    const key = [userids, first.getTime(), last.getTime()].join('-')
    const reading = contactReads.get(key) ?? readContacts(userids, first, last)
    contactReads.set(key, reading)
    return reading.finally(() => contactReads.delete(key))
  }

  async function readContacts(userids: number[], first: WallClock, last: WallClock) {
    const body = { userids, ...spanOf(first, last) }
    const contacts = await workStatus.getContactStatus(body, delegateAuthHeader())
    return new Map(
      contacts.map(({ userid, status }) => [
        userid,
        new Map(status.map((record) => [dayOf(record), record])),
      ]),
    )
  }

  /** The reservations and places that a status change would affect. */
  function statuschangeoptions(date: WallClock, status: UserStatus) {
    const body = { date: toServerIsoString(date), status }
    return workStatus.statuschangeoptions(body, delegateAuthHeader())
  }

  /** Never rejects: a refusal comes as the server's error object in place of the new records. */
  async function updateuserstatus({
    date,
    ...change
  }: Change): Promise<DayStatus[] | ServerError | undefined> {
    const body = {
      buildingid: null,
      ...change,
      date: toServerIsoString(date),
      includebuildingids: true as const,
    }
    try {
      const records = await workStatus.updateUserStatus(body, delegateAuthHeader())
      if (records) for (const record of records) days.put(dayOf(record), deepFreeze(record))
      else resetCacheForDate(date.getTime())
      return records
    } catch (error) {
      const found = isAnswerLost(error)
        ? await findChanged({ date, ...change }).catch(() => undefined)
        : undefined
      return found ?? (error as ServerError)
    }
  }

  /** After a lost response, reloads the day. Returns its records if the change was applied. */
  async function findChanged({ date, status, buildingid }: Change) {
    const records = await readSpan(date, date)
    for (const record of records) days.put(dayOf(record), record)
    const isDone = records.some((now) =>
      status === undefined
        ? now.buildingid === buildingid
        : now.explicit && now.status.length === 1 && now.status[0] === status,
    )
    return isDone ? records : undefined
  }

  /**
   * Call after saving a reservation. If the user attends in person and had set a status for its
   * first day, its days are set to "in the office"; otherwise they are dropped from the cache. For
   * a single occurrence of a series, the cache is only reloaded.
   */
  async function updateCacheForReservation<Saved extends SavedReservation>(saved: Saved) {
    if (saved.reservationrecurrence?.recurrencetype === RECURRENCE_TYPES.OCCURRENCE) {
      resetCache()
      return saved
    }
    const { attendees, startDate, endDate } = saved.occurrence
    const mine = attendees.find(({ userid }) => userid === useUserStore().targetUserId)
    const isThere = mine && mine.physicallocation !== ATTENDEE_LOCATION.REMOTE
    const first = startOfDay(convertASPNETtoDate(startDate))
    // A reservation that ends at midnight doesn't affect the next day.
    const end = convertASPNETtoDate(endDate).getTime() - 1
    const wasChosen = getCache(first.getTime())?.explicit
    for (let day = first; day.getTime() <= end; day = addDays(day, 1)) {
      if (isThere && wasChosen) await updateuserstatus({ date: day, status: USER_STATUS.IN_OFFICE })
      else resetCacheForDate(day.getTime())
    }
    return saved
  }

  /** Reloads the cached days; the old values stay until the new ones arrive. */
  function resetCache() {
    days.reloadAll()
  }

  function resetCacheForDate(time: number) {
    days.forget(midnight(time))
  }

  return {
    getUserStatus,
    getUserStatusForMonth,
    getCache,
    getContactStatus,
    statuschangeoptions,
    updateuserstatus,
    updateCacheForReservation,
    resetCache,
    resetCacheForDate,
  }
})

function midnight(time: number) {
  return startOfDay(new Date(time)).getTime()
}

function dayOf({ date }: DayStatus) {
  return midnight(parseServerDate(date).getTime())
}

function spanOf(first: WallClock, last: WallClock) {
  return { datefrom: toServerIsoString(first), dateto: toServerIsoString(endOfDay(last)) }
}
