/*
 * Holds the lists that the rest of the application looks things up in, such as time zones,
 * services and resource types. Each list has its own kept value, filled by `readForAgenda` or
 * `read` and emptied by `forget`; the booking forms live in their own store and are read and reset
 * along with them. The computed members derive from the kept values, so they are empty until a
 * read succeeds and update by themselves afterwards. An exception is `tz_map`, which falls back to
 * its former result.
 */
import { computed } from 'vue'
import { keptValue } from '@/core/caches/keptValue'
import {
  getAllTimezones,
  getCategories,
  getCurrencies,
  getFields,
  getResourceTypes,
  getServicesList,
} from '@/core/endpoints/lists'
import type { BookingFormDefinition } from '@/core/records/bookingForm'
import type { ServerTimezone } from '@/core/records/serverTimezone'
import { useServiceInfoStore } from '@/places/serviceInfoStore'
import { RESOURCE_CATEGORY_ICONURL } from '@/ui/resourceCategories/resourceCategoryIconUrl'
import { useBookingFormsStore } from './bookingFormsStore'

/**
 * Added behind the server's zones, so that UTC is in the list whatever the server sends.
 */
const UTC: ServerTimezone = {
  code: 'UTC',
  ianacode: 'UTC',
  offset: 0,
  standardcode: 'UTC',
  othercodes: [],
  description: 'UTC',
  disabled: true,
}

/** Services of this type ask somebody to approve the reservation. */
const APPROVAL = 7

/** The organisation's lookup lists, which the `settings` store exposes. */
export function lookupLists() {
  // Separate values let a new attempt after a failure read just the lists that are missing.
  const kept = {
    timezones: keptValue(async () => [...(await getAllTimezones()), UTC]),
    categories: keptValue(getCategories),
    services: keptValue(getServicesList),
    resourceTypes: keptValue(loadResourceTypes),
    currencies: keptValue(getCurrencies),
    fields: keptValue(getFields),
  }

  async function loadResourceTypes() {
    const types = await getResourceTypes()
    // `getResourceTypes` swallows errors, but the types are needed to tell desks from rooms.
    if (!types) throw new Error('The resource types did not arrive')
    // An empty list passes the check above; only a missing one is an error.
    return types
  }

  // Leaves out the booking forms and currencies, which `read` adds.
  async function readForAgenda() {
    const { timezones, categories, services, resourceTypes, fields } = kept
    const shown = [timezones, categories, services, resourceTypes, fields]
    // The services must have arrived before they are handed on below. If one list fails, this
    // rejects at once and the hand-over is skipped, while the other reads run on.
    await Promise.all(shown.map((list) => list.read()))
    // Fill the `service-info` cache, to save it a request.
    useServiceInfoStore().updateCache(availableServices.value)
  }

  async function read() {
    await Promise.all([readForAgenda(), useBookingFormsStore().read(), kept.currencies.read()])
  }

  // The booking forms aren't in `kept`, so their store needs a reset of its own.
  function forget() {
    useBookingFormsStore().resetCache()
    for (const list of Object.values(kept)) list.forget()
  }

  const allTimezones = computed(() => kept.timezones.value.value ?? [])
  const forms = computed((): BookingFormDefinition[] => useBookingFormsStore().forms ?? [])
  const categories = computed(() => kept.categories.value.value ?? [])
  const availableServices = computed(() => kept.services.value.value ?? [])
  const resourceTypes = computed(() => kept.resourceTypes.value.value ?? [])

  /** IANA names by the server's zone codes. Kept after logout, so that times still render. */
  const tz_map = computed<Record<string, string>>((known = { UTC: 'UTC' }) => {
    // Vue passes a computed its previous result, so while the list is empty the last map stays in
    // use; at first that is UTC alone.
    if (!allTimezones.value.length) return known
    // The first of two zones with the same code counts.
    const names = allTimezones.value.map(({ code, ianacode }) => [code, ianacode]).reverse()
    // UTC comes last, so it overrides a zone that the server may send under the same code.
    return Object.freeze({ ...Object.fromEntries(names), UTC: 'UTC' })
  })

  const formsByResourceType = computed(() => {
    const byType: Record<number, BookingFormDefinition[]> = {}
    for (const form of forms.value) {
      // A form for several types is listed under each of them; a type without forms has no key.
      for (const type of form.resourcetypes) (byType[type] ??= []).push(form)
    }
    return byType
  })

  /** Pictures by form id; "other" for a form whose resources are of several kinds. */
  const formIcon = computed(() =>
    Object.fromEntries(forms.value.map((form) => [form.id, iconOf(form)])),
  )

  function iconOf({ resourcetypes }: BookingFormDefinition) {
    // Ids may be text here, hence `Number`. An unknown type yields `undefined`.
    const [first, ...others] = resourcetypes.map(
      (id) => resourceTypes.value.find((type) => type.id === Number(id))?.resourcetypecategory,
    )
    // No types, an unknown type or two different categories all lead to "other". That also holds
    // for every form until the resource types are there.
    const isOfOneKind = first && others.every((category) => category === first)
    return isOfOneKind ? RESOURCE_CATEGORY_ICONURL[first] : 'other'
  }

  /** Unknown ids are skipped. */
  function getCategoryObjectsById(ids: readonly number[]) {
    return ids.flatMap((id) => categories.value.find((category) => category.id === id) ?? [])
  }

  const members = {
    // These three functions wait for a read and give an empty list if it yields nothing, whereas
    // the computed members show what is there at the moment.
    getForms: async () => (await useBookingFormsStore().read()) ?? [],
    getFields: async () => (await kept.fields.read()) ?? [],
    getResourceTypes: async () => (await kept.resourceTypes.read()) ?? [],

    allTimezones,
    tz_map,
    // Goes through `tz_map`, so codes still resolve after `forget`.
    getTzIanaCode: (code: string): string | null => tz_map.value[code] ?? null,
    forms,
    formsByResourceType,
    formIcon,
    categories,
    getCategoryObjectsById,
    resourceTypes,
    fields: computed(() => kept.fields.value.value ?? []),
    availableServices,
    availableServicesMap: computed(() =>
      Object.fromEntries(availableServices.value.map((service) => [service.id, service])),
    ),
    approvalServices: computed(() =>
      availableServices.value.filter(({ servicetype }) => servicetype === APPROVAL),
    ),
    /** Symbols by currency id. */
    currencies: computed(() =>
      Object.fromEntries(
        (kept.currencies.value.value ?? []).map(({ currencyid, symbol }) => [currencyid, symbol]),
      ),
    ),
  }

  // The loading functions stay apart from `members`, so the store can decide when to call them.
  return { members, readForAgenda, read, forget }
}
