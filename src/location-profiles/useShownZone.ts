import { computed, ref } from 'vue'
import { toZoneWallClock } from '@/core/dates/dates'
import type { LocationRecord } from '@/core/records/places/location'
import { useSessionTimezones } from '@/forms/zones/useSessionTimezones'
import { useZoneNames } from '@/forms/zones/useZoneNames'
import { useServerClockStore } from '@/session/serverClockStore'
import { placeTimezone } from './placeTimezone'

/** The time zones in which a place's day can be shown, and the selected one. */
export function useShownZone(props: {
  readonly location: LocationRecord
  readonly initialTimezoneCode?: string | null
  readonly date?: Date
}) {
  const { ianaOf, shortNameOf } = useZoneNames()
  const session = useSessionTimezones()
  const chosen = ref<string>()

  const placeCode = computed(() => placeTimezone(props.location))
  const zones = computed(() => {
    const codes = new Set([placeCode.value, props.initialTimezoneCode, session.device])
    const known = [...codes].flatMap((code) => {
      const iana = ianaOf(code)
      return code && iana ? { code, iana, name: shortNameOf(code, props.date) } : []
    })
    // Of zones with the same local time, keep only the first.
    const day = props.date ?? useServerClockStore().utcnow
    const clocks = known.map(({ iana }) => toZoneWallClock(day, iana).getTime())
    return known.filter((_, index) => clocks.indexOf(clocks[index] ?? 0) === index)
  })
  const device = { code: session.device, iana: session.device_iana, name: '' }
  const zoneOf = (code?: string | null) => zones.value.find((zone) => zone.code === code)

  return {
    zones,
    shown: computed(
      () => zoneOf(chosen.value) ?? zoneOf(props.initialTimezoneCode) ?? zones.value[0] ?? device,
    ),
    /** The zone in which the place's working hours are defined. */
    placeZone: computed(() => (zoneOf(placeCode.value) ?? device).iana),
    choose: (code: string) => (chosen.value = code),
  }
}
