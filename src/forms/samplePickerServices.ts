/*
 * Builds a complete set of picker services from a fixed table of zones, so pickers can run without
 * stores or a server. The exported codes come from the same table, which lets tests name a zone
 * exactly as the services do.
 */
import type { PickerServices } from './pickerServices'

const zones = [
  ['Eastern Standard Time', 'America/New_York', 'EST', -5, 'New York, Toronto'],
  ['GMT Standard Time', 'Europe/London', 'GMT', 0, 'London, Dublin, Lisbon'],
  ['W. Europe Standard Time', 'Europe/Berlin', 'CET', 1, 'Berlin, Amsterdam, Rome'],
  ['India Standard Time', 'Asia/Kolkata', '', 5.5, 'Mumbai, Delhi, Kolkata'],
  ['Tokyo Standard Time', 'Asia/Tokyo', 'JST', 9, 'Tokyo, Osaka'],
] as const

/**
 * These constants go by row position, so reordering the table changes which zone they name.
 */
export const NEW_YORK = zones[0][0]
export const LONDON = zones[1][0]
export const BERLIN = zones[2][0]
export const INDIA = zones[3][0]

/** A person in London whose device is there as well, for the gallery and for tests. */
export function samplePickerServices(): PickerServices {
  // The sign is written apart from the number: -5 gives "(UTC−5) New York, Toronto", and 0 gets a
  // plus.
  const allTimezones = zones.map(([code, ianacode, standardcode, offset, places]) => ({
    code,
    ianacode,
    standardcode,
    offset,
    othercodes: [],
    description: `(UTC${offset < 0 ? '−' : '+'}${Math.abs(offset)}) ${places}`,
    disabled: false,
  }))
  // Location ids that the sample knows; another id yields an undefined timezone.
  const places: Record<number, string> = { 1: LONDON, 2: NEW_YORK }
  return {
    settings: {
      allTimezones,
      tz_map: Object.fromEntries(zones.map(([code, iana]) => [code, iana])),
      timeIntervalResolution: 15,
      startofday: '08:00:00',
    },
    userProfile: { weekStartDayIndex: 1, forceTimezoneSelector: false },
    authkit: { timezone: LONDON, device_tz_iana: 'Europe/London' },
    featureFlags: { isExchangeAvailabilityEnabled: true },
    userstatus: { getUserStatus: async () => [] },
    locationInfo: { loadAllParents: async (id) => [{ timezone: places[id] }] },
  }
}
