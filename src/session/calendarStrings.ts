import { DAY_NAMES, MONTH_NAMES } from '@/core/dates/weekdays'

export type CalendarStrings = ReturnType<typeof calendarStrings>

/** The texts and patterns of the date and time pickers, in the current language. */
export function calendarStrings(t: (key: string) => string) {
  const culture = (name: string) => t(`culture.calendars.standard.${name}`)
  const days = (form: string) => DAY_NAMES.map((day) => culture(`days.${form}.${day}`))
  const months = (form: string) => MONTH_NAMES.map((month) => culture(`months.${form}.${month}`))

  return {
    timeFormat: { am: culture('AM.AM-1'), pm: culture('PM.PM-1'), colon: culture('colon') },
    abbreviatedDays: days('names-abbreviated'),
    abbreviatedDaysArray: days('names-abbreviated'),
    shortDays: days('names-short'),
    daysArray: days('names'),
    abbreviatedMonths: months('names-abbreviated'),
    monthsArray: months('names'),
    monthPattern: culture('patterns.y'),
    datePattern: culture('patterns.d'),
    datePatternString: culture('patterns.m'),
    timePattern: culture('patterns.t'),
    timePatternString: culture('patterns.t'),
    next: t('common.next'),
    previous: t('common.previous'),
    cancel: t('common.cancel'),
    confirm: t('common.confirm'),
    closeString: t('common.close'),
    goToToday: t('common.calendars.go-to-today'),
    selectDate: t('outlookui.calendar.select-date'),
    selectDay: t('outlookui.calendar.select-day'),
    showCalendar: t('outlookui.calendar.show-calendar'),
    navigateMonth: t('outlookui.calendar.navigate-month'),
    keyboardNavigation: t('common.calendar-keyboard-navigation'),
    timeSelectString: t('outlookui.time-select'),
    timePlaceholder: t('common.vx3datetime.time'),
    datePlaceholder: t('common.vx3datetime.date'),
    fromText: t('outlookui.settings.from'),
    untilText: t('outlookui.settings.to'),
    from: t('outlookui.custom-fields.from'),
    until: t('outlookui.custom-fields.until'),
  }
}
