/** "Mon, 28 Dec 2026": the long pattern of the person's culture, short enough for a field on a phone. */
export function dayWithYear(t: (key: string) => string) {
  return t('culture.calendars.standard.patterns.D')
    .replace('dddd', 'ddd')
    .replace('EEEE', 'EEE')
    .replace('MMMM', 'MMM')
}
