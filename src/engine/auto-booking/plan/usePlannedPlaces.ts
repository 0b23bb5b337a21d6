import { watch } from 'vue'
import { formatTime } from '@/core/dates/formatTime'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { locationAddress } from '@/places/locationAddress'
import { useIntlStore } from '@/session/intlStore'
import { useAutoBookDesksStore } from '../autoBookDesksStore'
import { locationsOf, reasonFor } from './insights'
import { placeHours } from './placeHours'

/** Names, addresses and opening hours of the planned locations. */
export function usePlannedPlaces() {
  const intl = useIntlStore()
  const plan = useAutoBookDesksStore()
  const places = useLocationInfoStore()

  // Loaded in the background: the plan already contains the names.
  watch(
    () => plan.env_data,
    (days) => {
      for (const { id } of locationsOf(days)) places.loadById(id).catch(console.error)
      if (days.length) places.getLocationsGroupsList().catch(console.error)
    },
    { immediate: true },
  )

  function nameOf(id: number) {
    const planned = plan.affinity_data.find((entry) => entry.id === id)
    return planned?.n ?? places.getCachedLocation(id)?.name ?? ''
  }

  /** Empty until the location has loaded. */
  function addressOf(id: number) {
    const place = places.getCachedLocation(id)
    return place ? locationAddress(place.coords?.address, place.pids, places.groups) : ''
  }

  /** The name, followed by the address where there is one. */
  function fullAddressOf(id: number) {
    const [location, address] = [nameOf(id), addressOf(id)]
    return address
      ? intl.t('orvanta.modules.auto-book-desks.location-full-address', { location, address })
      : location
  }

  /** Empty for a place without hours. */
  function hoursOf(id: number) {
    const hours = placeHours(places.getCachedLocation(id)?.settings)
    if (!hours) return ''
    const time = (date: Date) => formatTime(date, intl.strings.timePattern)
    return `${time(hours.from)} ${intl.t('common.dash')} ${time(hours.to)}`
  }

  return {
    nameOf,
    addressOf,
    fullAddressOf,
    hoursOf,
    reasonFor: (id: number) => reasonFor(id, plan.affinity_data),
  }
}
