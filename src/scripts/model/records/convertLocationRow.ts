import type { ScriptView } from '../scriptView'

/** A place in a server response, either at the top level or nested under `location`. */
export type LocationRow = object

/** Converts a search result to the record that `createLocationVM` wraps. */
export function convertLocationRow(
  row: LocationRow,
  toView: (row: LocationRow) => ScriptView,
): Record<string, unknown> {
  const outer = row as Record<string, unknown>
  if (!outer.location && !outer.name) return { id: outer.locationid }
  const place = (outer.location ?? outer) as Record<string, unknown>
  const { distance, locations } = place
  return {
    id: place.id,
    name: place.name,
    locationtype: place.locationtype,
    displayorder: place.displayorder,
    category: place.category,
    loadoptions: place.loadoptions,
    pids: place.pids,
    settings: place.settings,
    originalSettings: place.settings,
    matches: place.matches || null,
    address: place.calculated_address ?? '',
    latitude: place.calculated_lat,
    longitude: place.calculated_lng,
    distance: typeof distance === 'number' && distance >= 0 ? distance : null,
    locations: Array.isArray(locations) ? locations.map(toView) : null,
    addressComponents: place.calculated_components ?? null,
    _fields: place.fields,
    _resourceTypes: place.resourcetypes,
    services: place.services ?? null,
    _groups: place.groups ?? null,
    preparationTime: place.preparationTime ?? 0,
    cleanupTime: place.cleanupTime ?? 0,
    leadTime: place.leadTime ?? 0,
    cleanupLead: place.cleanupLead ?? 0,
    childhasfloorplan: place.childhasfloorplan ?? false,
    ancestorhasfloorplan: place.ancestorhasfloorplan ?? false,
    relatedfloorplan: place.relatedfloorplan ?? false,
    directfloorplan: place.directfloorplan ?? false,
    subfloorplan: place.subfloorplan ?? false,
    floor: place.floor ?? null,
    floorplanid: place.floorplanid ?? null,
    ownerid: place.ownerid ?? null,
    timezone: place.timezone ?? null,
  }
}
