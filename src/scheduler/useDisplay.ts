import { computed, proxyRefs } from 'vue'
import { timezoneShortName } from '@/core/dates/formatDate'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useServerClockStore } from '@/session/serverClockStore'

/** With places as columns, or as rows. */
export type SchedulerView = 'Day' | 'TimelineDay'

const USUAL_STEP = 15

export type Display = ReturnType<typeof useDisplay>

/** The display settings. Changes apply at once and are saved in the user's profile. */
export function useDisplay() {
  const { profile, KEYS } = useUserProfileStore()
  const settings = useSettingsStore()

  const save = (key: string, value: unknown) => profile.setKey(key, value).catch(console.error)
  const ownZone = () => useAuthkitStore().timezone ?? settings.timezoneObject.code

  /** The server's time zone codes, the primary zone first. */
  const zones = computed(() => {
    const stored = profile.getValue(KEYS.schedulerSelectedTimezones)
    const known = (Array.isArray(stored) ? stored : [])
      .map(String)
      .filter((code) => settings.tz_map[code])
    return known.length ? [...new Set(known)] : [ownZone()]
  })
  const ianaOf = (code = '') => settings.tz_map[code] ?? useAuthkitStore().device_tz_iana
  const zone = computed(() => ianaOf(zones.value[0]))

  /** The zones in axis order: the primary one last, next to the places. */
  const axis = computed(() => {
    const [primary = '', ...others] = zones.value
    const now = useServerClockStore().utcminute
    return [...others.toSorted(), primary].map((code) => {
      const iana = ianaOf(code)
      const known = settings.allTimezones.find((each) => each.code === code)
      const name = known?.standardcode || timezoneShortName(now, iana)
      return { code, iana, name, title: known?.description ?? iana }
    })
  })

  const isKnown = (code: string) => settings.allTimezones.some((each) => each.code === code)

  return proxyRefs({
    view: computed((): SchedulerView =>
      profile.getValue(KEYS.schedulerViewNameKQ) === 'TimelineDay' ? 'TimelineDay' : 'Day',
    ),
    setView: (view: SchedulerView) => save(KEYS.schedulerViewNameKQ, view),

    /** The slot length in minutes. */
    step: computed(() => {
      const stored = profile.getValue(KEYS.schedulerTimeInterval)
      return typeof stored === 'number' && stored > 0 && 60 % stored === 0 ? stored : USUAL_STEP
    }),
    setStep: (minutes: number) => save(KEYS.schedulerTimeInterval, minutes),

    hidesClosedHours: computed(() => profile.getValue(KEYS.schedulerHideNonWorkingHours) === true),
    hideClosedHours: (isHidden: boolean) => save(KEYS.schedulerHideNonWorkingHours, isHidden),

    zones,
    zone,
    axis,
    addZone(code: string) {
      if (isKnown(code) && !zones.value.includes(code))
        void save(KEYS.schedulerSelectedTimezones, [...zones.value, code])
    },
    removeZone(code: string) {
      const others = zones.value.filter((each) => each !== code)
      void save(KEYS.schedulerSelectedTimezones, others.length ? others : [ownZone()])
    },
    putZoneFirst(code: string) {
      if (code === zones.value[0] || !isKnown(code)) return
      const others = zones.value.filter((each) => each !== code)
      void save(KEYS.schedulerSelectedTimezones, [code, ...others])
    },
  })
}
