import { WORKING_TIME_SETTING_KEYS } from '@/core/formCodes'
import type { LocationSetting } from '@/core/records/places/location'

const { START_OF_DAY, END_OF_DAY } = WORKING_TIME_SETTING_KEYS

/**
 * A place's opening hours, as times on one fixed date. Settings without the usual ids are read by
 * position: the end is the first, the start the second.
 */
export function placeHours(settings: readonly LocationSetting[] = []) {
  const named = (name: string) => settings.find(({ id }) => id === name)
  const [start, end] = [named(START_OF_DAY), named(END_OF_DAY)]
  const [from, to] = (start || end ? [start, end] : [settings[1], settings[0]]).map(readTime)
  return from && to && { from, to }
}

function readTime(setting?: LocationSetting) {
  const match = /^(\d\d?):(\d\d)(:\d\d)?$/.exec(setting?.value ?? '')
  return match ? new Date(2000, 0, 1, Number(match[1]), Number(match[2])) : undefined
}
