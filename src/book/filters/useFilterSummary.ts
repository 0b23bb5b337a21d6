import { computed, type Ref } from 'vue'
import { FIELD_DATATYPES } from '@/core/codes'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useIntlStore } from '@/session/intlStore'
import { isFilled, type SearchResults } from '../searchReply'
import type { useCriteria } from '../useCriteria'

/** An active filter, with a function that removes it. */
export interface SearchLimit {
  /** Unique among the limits of its kind. */
  name: string
  label: string
  icon: string
  /** Why the server set it. */
  reason?: string
  remove: () => void
}

/** The active filters: the user's own, and those that the server calculates. */
export function useFilterSummary(
  criteria: ReturnType<typeof useCriteria>,
  results: Ref<SearchResults | undefined>,
) {
  const { t } = useIntlStore()
  const settings = useSettingsStore()
  const places = useLocationInfoStore()
  const { filters, chosenFilters, filterFields, wishes } = criteria

  const nameOf = (id: number) => places.getCachedLocation(id)?.name ?? ''

  /** Resource types that have a booking form don't count: the form's name already covers them. */
  function isLimit(fieldname: string, datatype: number) {
    const value = chosenFilters.value[fieldname]
    if (datatype !== FIELD_DATATYPES.RESOURCE_TYPE) return isFilled(value)
    const ofForms = new Set(settings.forms.flatMap(({ resourcetypes }) => resourcetypes))
    return (value as unknown[]).some((id) => !ofForms.has(Number(id)))
  }

  const activeFilters = computed((): SearchLimit[] =>
    filterFields.value
      .filter(({ fieldname, datatype }) => isLimit(fieldname, datatype))
      .map(({ fieldname, datatype, name }) => ({
        name: fieldname,
        label: name,
        icon:
          datatype === FIELD_DATATYPES.LOCATION_DRILLDOWN ? 'map-marker-outline' : 'filter-variant',
        remove: () => criteria.clearFilter(fieldname),
      })),
  )

  const scopeLimit = computed((): SearchLimit[] => {
    if (!wishes.scope) return []
    const label = nameOf(wishes.scope)
    const reason = t('common.custom-calc-location-scope', { locationName: label })
    const remove = () => criteria.searchIn(null)
    return [{ name: 'scope', label, icon: 'map-legend', reason, remove }]
  })
  const calculatedFilters = computed((): SearchLimit[] => [
    ...(results.value?.calculatedfilters ?? []).map(({ name, value, reason }) => {
      const isPlace = name === 'locationfilter'
      const field = filterFields.value.find(({ fieldname }) => fieldname === name)
      const place = isPlace ? (wishes.buildings[0] ?? Number([value].flat()[0])) : 0
      return {
        name,
        label: nameOf(place) || field?.name || name,
        icon: isPlace ? 'office-building-marker-outline' : 'filter-variant',
        reason,
        remove: () => criteria.ignore(name),
      }
    }),
    ...scopeLimit.value,
  ])

  const activeFiltersLength = computed(
    () => Object.values(filters.value).filter(isFilled).length + calculatedFilters.value.length,
  )

  const calculatedNames = () => (results.value?.calculatedfilters ?? []).map(({ name }) => name)

  function clearCalculatedFilters() {
    wishes.scope = null
    criteria.ignore(...calculatedNames())
  }

  return {
    activeFilters,
    calculatedFilters,
    activeFiltersLength,
    hasOnlyResourceFilter: computed(
      () => activeFiltersLength.value === 1 && isFilled(filters.value.resourcetypefilter),
    ),
    clearCalculatedFilters,
    /** Clears all filters except the resource type. */
    clearCriteria: () => {
      wishes.ignored = [...new Set([...wishes.ignored, ...calculatedNames()])]
      criteria.clearFilters()
    },
  }
}
