import type { DeviceTimezone } from './findDeviceTimezone'

/** IANA names by zone code, as the settings keep them. */
export type ZoneMap = Readonly<Record<string, string | null | undefined>>

/** The device's and the user's zones, each as the server's code and its IANA name. */
export interface SessionTimezones extends DeviceTimezone {
  session: string
  session_iana: string | null
}

export interface LocationTimezones extends SessionTimezones {
  locations: string[]
  locations_iana: (string | null)[]
  all_timezones: string[]
  all_timezones_iana: (string | null)[]
}

export interface ReservationTimezones extends LocationTimezones {
  reservation: string
  reservation_iana: string | null
}

/** The time zone fields of a location or one of its ancestors. */
export interface LocationWithZone {
  timezone?: string | null
  settings?: { id: string; value: string | null }[] | null
}

type LoadAllParents = (locationId: number) => Promise<readonly LocationWithZone[]>

/** The zone of the nearest place that names one; the list begins with the location itself. */
export function zoneOfLocation(places: readonly LocationWithZone[]): string | undefined {
  for (const { timezone, settings } of places) {
    const set = settings?.find(({ id }) => id.toLowerCase() === 'timezone')
    const zone = timezone || set?.value
    if (zone) return zone
  }
  return undefined
}

/** Adds the zones of the given locations, in the order in which their answers arrive. */
export async function loadLocationTimezones(
  locationIds: readonly number[],
  session: SessionTimezones,
  tz_map: ZoneMap,
  loadAllParents: LoadAllParents,
): Promise<LocationTimezones> {
  const zones = new Map<string, string | null>()
  await Promise.all(
    locationIds.map(async (id) => {
      const zone = zoneOfLocation(await loadAllParents(id))
      if (zone) zones.set(zone, tz_map[zone] ?? null)
    }),
  )
  return withLocationTimezones(session, zones)
}

/** Lists the places' zones, if any, followed by the device's and the user's. */
export function withLocationTimezones(
  session: SessionTimezones,
  places: ReadonlyMap<string, string | null> = new Map(),
): LocationTimezones {
  const zones = new Map(places)
  const locations = [...zones.keys()]
  const locations_iana = [...zones.values()]
  if (session.device) zones.set(session.device, session.device_iana)
  if (session.session) zones.set(session.session, session.session_iana)
  return {
    ...session,
    locations,
    locations_iana,
    all_timezones: [...zones.keys()],
    all_timezones_iana: [...zones.values()],
  }
}

/** Puts the reservation's own zone in front of all others. */
export function withReservationTimezone(
  info: LocationTimezones,
  reservation: string,
  tz_map: ZoneMap,
): ReservationTimezones {
  const reservation_iana = tz_map[reservation] ?? null
  const others = info.all_timezones.flatMap((code, index) =>
    code === reservation ? [] : [{ code, iana: info.all_timezones_iana[index] ?? null }],
  )
  return {
    ...info,
    reservation,
    reservation_iana,
    all_timezones: [reservation, ...others.map(({ code }) => code)],
    all_timezones_iana: [reservation_iana, ...others.map(({ iana }) => iana)],
  }
}
