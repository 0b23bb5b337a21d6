import { onCacheReset } from '../caches/cacheResets'
import { TAG_ICONS } from '../serverIcons'
import { rowsOf, withLists } from '../records/lists'
import type { Category } from '../records/reservations/category'
import type { FieldDefinition } from '../records/reservations/reservation'
import type { ResourceType } from '../records/places/resourceType'
import type { ServerTimezone } from '../records/serverTimezone'
import type { Currency, Service } from '../records/reservations/service'
import type { Tag } from '../records/places/tag'
import { keptRead } from '../server/keptRead'
import { get, reportRows, service } from '../server/transport'

const tags = keptRead(async () => {
  const list = await service<Tag[]>('Services/LocationsWS.svc/GetAllTags')
  return rowsOf(list).map((tag) => ({ ...tag, icon: TAG_ICONS[tag.tagid] }))
})
// Also cleared when the language changes, since tag names are translated.
onCacheReset('tags', tags.forget)

const services = keptRead(async () =>
  readServices(await service('Services/ServicesWS.svc/GetAllServices')),
)

const resourceTypes = keptRead(async () =>
  rowsOf(await service<ResourceType[]>('Services/LocationsWS.svc/GetResourceTypes')),
)

/** Null when they can't be read. */
export async function getTags() {
  return (await tags.readOrNothing()) ?? null
}

/** All the organisation's services. Cached for the session; undefined on failure. */
export const getServices = services.readOrNothing

/** Cached for the session; undefined on failure. */
export const getResourceTypes = resourceTypes.readOrNothing

/** The services that the signed-in person may order. */
export async function getServicesList() {
  return readServices(await get('Services/ServicesWS.svc/ServicesList'))
}

export function getCategories() {
  return reportRows<Category>('categories')
}

export function getCurrencies() {
  return reportRows<Currency>('currencies')
}

export async function getFields() {
  const fields = rowsOf(await get<FieldDefinition[]>('Services/ReservationsWS.svc/FieldsList'))
  return fields.map((field) =>
    withLists(field, 'forms', 'groups', 'categories', 'locations', 'services'),
  )
}

export async function getAllTimezones() {
  const zones = rowsOf(await get<ServerTimezone[]>('webapi/settings/loadtimezones'))
  return zones.map((zone) => withLists(zone, 'othercodes'))
}

function readServices(services: Service[]): Service[] {
  return rowsOf(services).map((service) => ({
    ...withLists(service, 'servicetypes', 'groups', 'locations', 'categories', 'itemCategories'),
    items: rowsOf(service.items ?? null).map((item) => withLists(item, 'images', 'options')),
  }))
}
