import { RECURRENCE_TYPES } from '@/core/codes'
import { convertASPNETtoDate, convertDateToASPNET } from '@/core/dates/dates'
import type { ReservationRecurrence } from '@/core/records/reservations/recurrence'
import { REPEAT_ON_KEYS } from '@/core/dates/weekdays'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import type { Callback } from '../callback'
import { scriptView } from '../scriptView'
import { postToService } from '../webServiceRequest'

const { DAILY, WEEKLY, MONTHLY, YEARLY, OCCURRENCE } = RECURRENCE_TYPES

const patternFields = [
  'firstdayofweek',
  'week',
  'weekday',
  'month',
  'frequency',
  'day',
  'pattern',
  'recurrencetype',
  'range',
  'endafter',
  ...REPEAT_ON_KEYS,
] as const

/** The script API for a recurrence. `dates` returns the reservation's current start and end. */
export function createRecurrenceVM(
  recurrence: ReservationRecurrence | null | undefined,
  dates: () => { start?: Date; end?: Date },
) {
  const type = () => recurrence?.recurrencetype
  const isAnything = () => Boolean(type())
  const isOccurrence = () => type() === OCCURRENCE
  const isSeries = () => isAnything() && !isOccurrence()

  function ask(method: string) {
    const { start, end } = dates()
    const body = {
      ...Object.fromEntries(patternFields.map((name) => [name, recurrence?.[name]])),
      token: useAuthkitStore().token,
      startDate: convertDateToASPNET(start),
      endDate: convertDateToASPNET(end),
      endby: convertDateToASPNET(recurrence?.endby, true),
    }
    return postToService(body, 'ReservationsWS', method)
  }

  const members = {
    isDaily: () => type() === DAILY,
    isWeekly: () => type() === WEEKLY,
    isMonthly: () => type() === MONTHLY,
    isYearly: () => type() === YEARLY,
    isOccurrence,
    isAnything,
    isAnythingButOccurrence: isSeries,
    isSeries,

    async loadLatestStartDate(callback?: Callback) {
      const lastDate = convertASPNETtoDate((await ask('GetRecurrenceLastDate')) as string)
      if (recurrence) recurrence.lastDate = lastDate
      callback?.(lastDate)
    },
    async loadRecurrenceDates(callback?: Callback) {
      const dates = (await ask('GetRecurrenceDates')) as string[]
      callback?.(dates.map((date) => convertASPNETtoDate(date)))
    },
  }
  return scriptView(members, recurrence, { isReadOnly: true })
}
