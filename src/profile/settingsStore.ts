/*
 * Keeps the settings, lookup lists and place filters that pages need, and derives ready-to-use
 * values from them. Each list sits in a kept value that is read on demand or by `initSettings`;
 * computed values then turn it into defaults, maps and trees, and show empty fallbacks until it
 * arrives. Personal settings go before those of the organisation where both exist. Booking forms,
 * the time zone and stored search filters belong to other stores and are only looked up here. A
 * cache reset forgets all kept values together, while the zone names survive it.
 */
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { splitBitmask } from '@/core/bitmask'
import { onCacheReset } from '@/core/caches/cacheResets'
import {
  getAllTimezones,
  getCategories,
  getCurrencies,
  getFields,
  getResourceTypes,
  getServicesList,
} from '@/core/endpoints/lists'
import { getLocationFilters2 } from '@/core/endpoints/placeSearch'
import { getLocationHierarchy } from '@/core/endpoints/places'
import {
  getMenu,
  loadClientSettings,
  loadUserSettings,
  saveUserSettings,
} from '@/core/endpoints/settings'
import type { FastLocation } from '@/core/places/fastLocation'
import { keptValue } from '@/core/caches/keptValue'
import { expandSelectedGroups, treeOfTypes } from '@/core/places/locationSelection'
import type { BookingFormDefinition } from '@/core/records/bookingForm'
import type { ClientSettings, UserSettings } from '@/core/records/mobileSettings'
import type { ServerTimezone } from '@/core/records/serverTimezone'
import {
  DEFAULT_PASSWORD_COMPLEXITY,
  DEFAULT_PASSWORD_MIN_LENGTH,
  DEFAULT_TIME_INTERVAL_RESOLUTION,
} from './settingsDefaults'
import { workingDaysList } from '@/core/dates/weekdays'
import { useServiceInfoStore } from '@/places/serviceInfoStore'
import { useAuthkitStore } from '@/session/authkitStore'
import { RESOURCE_CATEGORY_ICONURL } from '@/ui/resourceCategories/resourceCategoryIconUrl'
import { useBookingFormsStore } from './bookingFormsStore'
import { settingsUpdate, type SettingsChanges } from './settingsUpdate'
import type { StoredFilter } from './storedFilter'
import { filterKey, useUserProfileStore } from './userProfileStore'

/**
 * Appended after the server's zones, so a lookup by code or by offset 0 finds a matching server
 * zone first and falls back to this one.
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

/** What the organisation and the signed-in person have set, and the lists that pages look things up in. */
export const useSettingsStore = defineStore('settings', () => {
  const language = ref<string | null>(null)
  // These serve twice: as the sources of `kept` and, spread into the returned store, as direct
  // calls. A direct call returns the endpoint's answer without filling the kept value, so the
  // computed values don't change.
  const loads = {
    loadUserSettings,
    loadClientSettings,
    loadAllTimezones: getAllTimezones,
    loadMenu: getMenu,
    loadCategories: getCategories,
    loadServices: getServicesList,
    loadCurrencies: getCurrencies,
    loadFields: getFields,
  }
  // `resetCache` walks over this object, so an entry added here is forgotten with the others.
  // `locationFilters` and `hierarchy` are not part of `initSettings`; they are read when first
  // asked for.
  const kept = {
    userSettings: keptValue(loads.loadUserSettings),
    clientSettings: keptValue(loads.loadClientSettings),
    timezones: keptValue(async () => [...(await loads.loadAllTimezones()), UTC]),
    menu: keptValue(loads.loadMenu),
    categories: keptValue(loads.loadCategories),
    services: keptValue(loads.loadServices),
    resourceTypes: keptValue(loadResourceTypes),
    currencies: keptValue(loads.loadCurrencies),
    fields: keptValue(loads.loadFields),
    locationFilters: keptValue(getLocationFilters2),
    hierarchy: keptValue(getLocationHierarchy),
  }

  // A missing answer becomes a rejection, which also makes `initSettings` reject instead of going
  // on with an empty list.
  async function loadResourceTypes() {
    const types = await getResourceTypes()
    // That read hides its failure, but without the types no desk can be told from a room.
    if (!types) throw new Error('The resource types did not arrive')
    return types
  }

  /** Reads what is missing. After a failure, the rest stays, and the next call reads on. */
  async function initSettings() {
    // The reads start together and none waits for another. The first rejection rejects the whole
    // call, though the other reads still run to their end.
    await Promise.all([
      kept.userSettings.read(),
      kept.clientSettings.read(),
      kept.timezones.read(),
      kept.menu.read(),
      useBookingFormsStore().read(),
      kept.categories.read(),
      readServices(),
      kept.resourceTypes.read(),
      kept.currencies.read(),
      kept.fields.read(),
    ])
  }

  /** `service-info` need not ask for them again. */
  async function readServices() {
    // Must finish first: `availableServices` is computed from this kept value and would still be
    // empty.
    await kept.services.read()
    // A filled `service-info` makes its `getServices` skip the request. If the list is empty, that
    // store still asks for itself.
    useServiceInfoStore().updateCache(availableServices.value)
  }

  async function reloadAndSetUserSettings() {
    await kept.userSettings.reload()
  }

  async function updateUserSettings(changes: SettingsChanges) {
    // The update is built from the changes and the store's present values, so it has to happen
    // before the reload. If saving fails, the reload is skipped and the kept settings stay as they
    // were.
    await saveUserSettings(settingsUpdate(changes, useSettingsStore()))
    await reloadAndSetUserSettings()
  }

  function resetCache() {
    language.value = null
    // The forms live in their own store, outside `kept`, and would otherwise outlast the reset.
    useBookingFormsStore().resetCache()
    for (const value of Object.values(kept)) value.forget()
  }
  onCacheReset('settings', resetCache)

  const user = computed((): UserSettings => kept.userSettings.value.value ?? {})
  const client = computed((): ClientSettings => kept.clientSettings.value.value ?? {})
  const allTimezones = computed(() => kept.timezones.value.value ?? [])
  const forms = computed((): BookingFormDefinition[] => useBookingFormsStore().forms ?? [])
  const categories = computed(() => kept.categories.value.value ?? [])
  const availableServices = computed(() => kept.services.value.value ?? [])
  const resourceTypes = computed(() => kept.resourceTypes.value.value ?? [])
  // Comes from the sign-in store, not from the user settings; the zone in those is offered
  // separately as `userSettingsTimezone`.
  const timezone = computed(() => useAuthkitStore().timezone)

  // A personal value of 0 counts as not set, as does a missing or unreadable one. With no personal
  // value and "31" from the organisation, the result is the number 31; `userWorkingDaysArray`
  // splits it as a mask of 7 bits.
  const workingdays = computed(
    () => Number(user.value.workingdays) || Number(client.value.workingdays) || 0,
  )
  const preferredBuilding = computed(() => user.value.workingoffice ?? null)
  const allowColleaguesToFindMe = computed(() => isSet(user.value.allowcolleaguestofindme))
  const findMeOption = computed(() => String(client.value.allowcolleaguestofindmeflagoption ?? ''))
  // Option "0" leaves the decision to the person's own switch and "2" hides the feature. Any other
  // option shows it, whatever the person has chosen.
  const showFindNear = computed(() => {
    if (findMeOption.value === '0') return allowColleaguesToFindMe.value
    return findMeOption.value !== '2'
  })

  /** IANA names by the server's zone codes. They outlast a logout, so that no time on screen breaks. */
  const tz_map = computed<Record<string, string>>((known = { UTC: 'UTC' }) => {
    // Vue passes a computed getter its previous result, here `known`. When a reset empties the
    // list, the earlier names are therefore returned again; on the first run the default with UTC
    // alone is used.
    if (!allTimezones.value.length) return known
    // The first of two zones with the same code counts.
    const names = allTimezones.value.map(({ code, ianacode }) => [code, ianacode]).reverse()
    // `Object.fromEntries` lets the last duplicate win, hence the reversal: for A→X and then A→Y,
    // X is written last and stays. UTC is added after the spread so that no server entry can
    // replace it.
    return Object.freeze({ ...Object.fromEntries(names), UTC: 'UTC' })
  })

  /** The person's zone, else the first one whose clocks show what the device shows. */
  const timezoneObject = computed(() => {
    const code = timezone.value ?? ''
    // `getTimezoneOffset` counts minutes and is negative east of Greenwich, so -330 becomes 5.5
    // hours, the unit compared with `zone.offset`. The value depends on today's date and thus on
    // daylight saving time.
    const offset = -new Date().getTimezoneOffset() / 60
    const zone =
      allTimezones.value.find((zone) => zone.code === code || zone.othercodes.includes(code)) ??
      allTimezones.value.find((zone) => zone.offset === offset)
    // Happens for instance before the zones have arrived. The offset is then the device's, even if
    // the person's code stands for another zone.
    if (!zone) return { standardcode: code, code, offset }
    return { standardcode: zone.standardcode, code: zone.code, offset: zone.offset }
  })

  const formsByResourceType = computed(() => {
    const byType: Record<number, BookingFormDefinition[]> = {}
    for (const form of forms.value) {
      // A form for several resource types is listed under each of them, in the order of `forms`.
      for (const type of form.resourcetypes) (byType[type] ??= []).push(form)
    }
    return byType
  })

  /** Pictures by form id; "other" for a form whose resources are of several kinds. */
  const formIcon = computed(() =>
    Object.fromEntries(forms.value.map((form) => [form.id, iconOf(form)])),
  )

  function iconOf({ resourcetypes }: BookingFormDefinition) {
    // An unknown type gives an undefined category. Ids are turned into numbers first, because the
    // comparison is strict and would never match a text.
    const [first, ...others] = resourcetypes.map(
      (id) => resourceTypes.value.find((type) => type.id === Number(id))?.resourcetypecategory,
    )
    // A single known type is enough, since `every` is true for an empty list. A form without
    // types, or with an unknown one, gets "other".
    const isOfOneKind = first && others.every((category) => category === first)
    return isOfOneKind ? RESOURCE_CATEGORY_ICONURL[first] : 'other'
  }

  /** Unknown ids are skipped. */
  function getCategoryObjectsById(ids: readonly number[]) {
    // The result follows the order of `ids`, and an id given twice yields its category twice.
    return ids.flatMap((id) => categories.value.find((category) => category.id === id) ?? [])
  }

  /** The field that hides a place from searches. */
  const hiddenfieldid = computed(
    () =>
      kept.locationFilters.value.value?.find(({ fieldname }) => fieldname === 'locationHidden')?.id,
  )

  /** The places of a form's search filter, as pickers show them. */
  function getHierarchyTree(rows: readonly FastLocation[], resourcetypes: readonly number[] = []) {
    // Undefined until the location filters have been read; until then no row is reported as
    // hidden.
    const hidden = hiddenfieldid.value
    return treeOfTypes(
      rows,
      resourcetypes,
      (row) => hidden !== undefined && Boolean(row.fieldsValues[hidden]),
    )
  }

  /** Search filters by form id. */
  const allFilters = computed((): Record<number, StoredFilter> => {
    // Reads from the profile store inside the getter, so the filters are computed from the current
    // forms and preferences, not kept as a second copy.
    const { profileCfk } = useUserProfileStore()
    return Object.fromEntries(forms.value.map(({ id }) => [id, profileCfk(id)]))
  })

  /** Gives every stored selection of groups the places that were added below them since. */
  async function checkAndExpandLocationHierarchy() {
    // Both are needed before a tree is built: the hierarchy supplies the rows, and the filters
    // supply `hiddenfieldid`. Without the latter, hidden places would pass as visible ones.
    const [rows] = await Promise.all([kept.hierarchy.read(), kept.locationFilters.read()])
    const { profile } = useUserProfileStore()
    const saves = Object.entries(allFilters.value).map(async ([form, filter]) => {
      const { locationfilter = [], resourcetypefilter = [] } = filter
      // Without selected places there is no group to expand, so nothing is saved.
      if (!locationfilter.length) return
      const tree = getHierarchyTree(rows ?? [], resourcetypefilter.map(Number))
      const { selection, hasChanged } = expandSelectedGroups(locationfilter, tree)
      // Spares a save for each form whose selection already covers its groups.
      if (!hasChanged) return
      // The key holds the whole filter, so its other fields are spread in; saving the selection
      // alone would drop them. `Object.entries` made the form id a text, hence `Number`.
      await profile.setKey(filterKey(Number(form)), { ...filter, locationfilter: selection })
    })
    await Promise.all(saves)
  }

  return {
    initSettings,
    setLanguage: (id: string | null) => {
      language.value = id
    },
    updateUserSettings,
    reloadAndSetUserSettings,
    resetCache,
    ...loads,

    // These getters wait for the kept value and fill it if needed, unlike the computed lists
    // below, which show only what has already arrived. A failed read rejects; the empty list
    // stands in for a missing value.
    getForms: async () => (await useBookingFormsStore().read()) ?? [],
    getFields: async () => (await kept.fields.read()) ?? [],
    getResourceTypes: async () => (await kept.resourceTypes.read()) ?? [],
    getLocationFilters2: async () => (await kept.locationFilters.read()) ?? [],
    getLocationHierarchy: async () => (await kept.hierarchy.read()) ?? [],
    /** Null until they have been read. */
    cachedLocationHierarchy: computed(() => kept.hierarchy.value.value),
    _locationFilters: computed(() => kept.locationFilters.value.value),
    hiddenfieldid,
    getHierarchyTree,
    checkAndExpandLocationHierarchy,
    allFilters,

    language: computed(() => language.value),
    userSettings: user,
    clientSettings: client,
    menu: computed(() => kept.menu.value.value),
    allTimezones,
    forms,
    formsByResourceType,
    formIcon,
    categories,
    getCategoryObjectsById,
    allSettings: computed(() => ({ categories: categories.value })),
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

    /** "08:00:00" */
    startofday: computed(() => user.value.startofday || client.value.startofday || ''),
    endofday: computed(() => user.value.endofday || client.value.endofday || ''),
    workingdays,
    workingDaysList,
    userWorkingDaysArray: computed(() => splitBitmask(workingdays.value, 7)),
    /** Minutes of a time step. */
    timeIntervalResolution: computed(
      () =>
        Number(user.value.timeintervalresolution) ||
        Number(client.value.timeintervalresolution) ||
        DEFAULT_TIME_INTERVAL_RESOLUTION,
    ),
    timezone,
    userSettingsTimezone: computed(() => user.value.timezone),
    timezoneObject,
    tz_map,
    // Null tells the caller that the code is unknown, so it can choose its own fallback.
    getTzIanaCode: (code: string): string | null => tz_map.value[code] ?? null,

    workFromHome: computed(() => isSet(user.value.workfromhome)),
    hybridStatus: computed(() => isSet(user.value.hybridstatus)),
    preferredBuilding,
    preferredBuildingLocationId: computed(() => Number(preferredBuilding.value) || null),
    allowColleaguesToFindMe,
    showFindNear,
    hideFindNear: computed(() => !showFindNear.value),
    /** People may choose whether colleagues find them. */
    findMeOptionIsEnabled: computed(() => ['', '0'].includes(findMeOption.value)),

    attendeesconfirm: computed(() => Number(client.value.attendeesshouldconfirmattendance) || 0),
    attendeesenroll: computed(() => Number(client.value.attendeescanenrol) || 0),
    /** Metres. */
    checkinradius: computed(() => Number(client.value.checkinradius) || 500),
    advancebookingwindowinyears: computed(
      () => Number(client.value.advancebookingwindowinyears) || 1,
    ),
    passwordComplexity: computed(
      () => Number(client.value.passwordcomplexity) || DEFAULT_PASSWORD_COMPLEXITY,
    ),
    passwordMinLength: computed(
      () => Number(client.value.passwordminlength) || DEFAULT_PASSWORD_MIN_LENGTH,
    ),
    ssoAuthenticationOnly: computed(() => isSet(client.value.alwaysusesso)),
  }
})

/** The server writes a switch as a truth value, a number or its digits. */
function isSet(value: unknown) {
  // True, "true", 1 and "1" count as on. "false" becomes NaN and "0" becomes 0, so both are off,
  // as are null and undefined.
  return String(value) === 'true' || Boolean(Number(value))
}
