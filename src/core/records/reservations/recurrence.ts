/*
 * Holds the repeat pattern of a reservation and turns it into the forms that are sent or stored.
 * `repeaton` is the single source for the weekdays: the seven flags are accessors on the prototype
 * that read and write its bits. The constructor lays the input over the defaults and, without
 * repetition, derives the day fields from the end date. `toRequest` and `toJSON` both build on
 * `patternOf`.
 */
import {
  RECURRENCE_PATTERNS,
  RECURRENCE_RANGES,
  RECURRENCE_TYPES,
  type RecurrencePattern,
  type RecurrenceRange,
  type RecurrenceType,
} from '@/core/codes'
import { convertDateToASPNET } from '@/core/dates/dates'
import { REPEAT_ON_KEYS, type RepeatOnKey } from '@/core/dates/weekdays'

/** One date of a series, as the server lists it. */
export interface RecurrenceInstance {
  occurrenceDate: Date
  startDate: Date
  endDate: Date
  locations?: number[]
  [field: string]: unknown
}

type WeekdayFlags = Record<RepeatOnKey, boolean>

/** The repeat pattern of a reservation; `D` is `string` until the dates are parsed. */
export interface RecurrenceRecord<D = Date> extends Partial<WeekdayFlags> {
  lastDate?: D | null
  text?: string
  firstdayofweek?: number
  week?: number
  weekday?: number
  month?: number
  months?: number[]
  frequency?: number
  oldyearlyfrequency?: number
  day?: number
  pattern?: RecurrencePattern
  recurrencetype?: RecurrenceType
  range?: RecurrenceRange
  endby?: D | null
  utcendby?: Date
  endafter?: number
  /** Bit mask of weekdays, Sunday 1 to Saturday 64. */
  repeaton?: number
  isConflict?: boolean
  isOutlook?: boolean
  canChangeDate?: boolean
  recurrenceInstances?: RecurrenceInstance[] | null
}

// The weekday flags are defined in a loop below the class.
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export interface ReservationRecurrence extends WeekdayFlags {}

// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export class ReservationRecurrence {
  lastDate: Date | null = null
  text = ''
  firstdayofweek = 1
  /** Week of the month, 1 to 5. */
  week = 1
  /** Monday 1 to Sunday 7. */
  weekday = 1
  month = 1
  months: number[] = []
  frequency = 1
  oldyearlyfrequency = 1
  day = 1
  pattern: RecurrencePattern = RECURRENCE_PATTERNS.OPTION1
  recurrencetype: RecurrenceType = RECURRENCE_TYPES.NONE
  range: RecurrenceRange = RECURRENCE_RANGES.END_AFTER
  endby: Date | null = startOfToday()
  /**
   * `declare` creates no field, so the key is absent until the input or a merge sets it.
   */
  declare utcendby?: Date
  endafter = 2
  repeaton = 1 << new Date().getDay()
  isConflict = false
  isOutlook = false
  canChangeDate = false
  recurrenceInstances: RecurrenceInstance[] | null = []

  constructor(input: RecurrenceRecord = {}) {
    // This runs the weekday setters too, so flags in the input change the mask, in the order of
    // the input's keys.
    Object.assign(this, input)
    // A separate array, so that editing the months leaves the input alone.
    this.months = [...(input.months ?? [])]
    // Must come after the input is assigned, because the derived values replace given ones. For
    // Friday 15 March 2024: mask 32, day 15, week ceil(15 / 7) = 3, weekday 5, month 3. Without an
    // end date the fields stay as they are.
    if (this.recurrencetype === RECURRENCE_TYPES.NONE && this.endby instanceof Date) {
      const { endby } = this
      this.repeaton = 1 << endby.getDay()
      this.day = endby.getDate()
      this.week = Math.ceil(endby.getDate() / 7)
      this.weekday = endby.getDay() || 7
      this.month = endby.getMonth() + 1
    }
  }

  get repeatonValue() {
    return this.repeaton
  }

  /** What the server needs to describe the series in words. */
  toRequest() {
    // The flags are named one by one because a spread or JSON.stringify skips accessors of the
    // prototype. `endby` must follow the spread to replace the Date in it.
    return {
      ...patternOf(this),
      endby: convertDateToASPNET(this.endby),
      repeatonmonday: this.repeatonmonday,
      repeatontuesday: this.repeatontuesday,
      repeatonwednesday: this.repeatonwednesday,
      repeatonthursday: this.repeatonthursday,
      repeatonfriday: this.repeatonfriday,
      repeatonsaturday: this.repeatonsaturday,
      repeatonsunday: this.repeatonsunday,
      recurrenceInstances: this.recurrenceInstances,
    }
  }

  /**
   * Called by JSON.stringify. The mask stands for the flags; `months`, `utcendby` and
   * `recurrenceInstances` are left out and do not survive a round trip through JSON.
   */
  toJSON(): RecurrenceRecord {
    return { ...patternOf(this), repeaton: this.repeaton || 0 }
  }
}

// The index of a key is its bit number, so the list has to start with Sunday.
for (const [weekday, key] of REPEAT_ON_KEYS.entries()) {
  Object.defineProperty(ReservationRecurrence.prototype, key, {
    get(this: ReservationRecurrence) {
      // `this` is the Vue proxy when the flag is read through one, so the read is tracked as a
      // read of `repeaton`.
      return (this.repeaton & (1 << weekday)) !== 0
    },
    set(this: ReservationRecurrence, repeats: boolean) {
      // Setting a bit twice changes nothing. Clearing Monday in 10 gives 10 & ~2 = 8.
      if (repeats) this.repeaton |= 1 << weekday
      else this.repeaton &= ~(1 << weekday)
    },
  })
}

function patternOf(recurrence: ReservationRecurrence) {
  return {
    day: recurrence.day,
    endafter: recurrence.endafter,
    endby: recurrence.endby,
    firstdayofweek: recurrence.firstdayofweek,
    frequency: recurrence.frequency,
    week: recurrence.week,
    month: recurrence.month,
    weekday: recurrence.weekday,
    pattern: recurrence.pattern,
    recurrencetype: recurrence.recurrencetype,
    range: recurrence.range,
  }
}

/**
 * Midnight in local time; `setHours` returns a timestamp, which needs a new Date around it.
 */
function startOfToday(): Date {
  return new Date(new Date().setHours(0, 0, 0, 0))
}
