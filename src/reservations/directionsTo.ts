import type { LocationHierarchy } from '@/core/records/places/location'

export interface Directions {
  zone?: string
  floor?: string
  building?: string
}

/** Directions from the previous place to this one: the building, floor or zone to go to. */
export function directionsTo(
  { building, floor, zone }: LocationHierarchy,
  /** None for the first place of the day. */
  former: LocationHierarchy | null,
  t: (key: string) => string,
): Directions {
  const goTo = ({ name }: { name: string }) => `${t('mobile.go-to')} ${name}`
  if (!building) return {}
  if (former?.building?.id !== building.id) {
    if (!floor) return { building: goTo(building) }
    if (!zone) return { floor: goTo(floor), building: building.name }
    const floorName = former ? floor.name : ` ${floor.name}`
    return { zone: goTo(zone), floor: floorName, building: building.name }
  }
  if (!floor) return { building: `${t('mobile.stay-in')} ${building.name}` }
  if (former.floor?.id !== floor.id)
    return zone ? { zone: goTo(zone), floor: floor.name } : { floor: goTo(floor) }
  if (!zone) return { floor: `${t('mobile.stay-on')} ${floor.name}` }
  if (former.zone?.id !== zone.id) return { zone: goTo(zone), floor: floor.name }
  return { zone: `${t('mobile.stay-in')} ${zone.name}`, floor: floor.name }
}
