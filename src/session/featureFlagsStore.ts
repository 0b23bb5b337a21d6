import { defineStore } from 'pinia'
import { computed } from 'vue'
import { keptValue } from '@/core/caches/keptValue'
import { loadFeatureFlags } from '@/core/endpoints/settings'
import type { FeatureFlags } from '@/core/records/featureFlags'
import { useAuthkitStore } from './sign-in/authkitStore'
import { onOtherPerson } from './onOtherPerson'

type Flag = keyof FeatureFlags

/** What the organisation's administrators have switched on. A flag that is missing is off. */
export const useFeatureFlagsStore = defineStore('feature-flags', () => {
  const kept = keptValue(loadFeatureFlags)
  const flags = computed<Partial<FeatureFlags>>(() => kept.value.value ?? {})
  onOtherPerson(kept.forget)

  const isOn = (flag: Flag) => computed(() => flags.value[flag] === 'enabled')

  /** On for everybody, or for the user groups that the flag lists. */
  const isOnForGroups = (flag: Flag) =>
    computed(() => {
      const groups = decode(flags.value[flag])
      if (!Array.isArray(groups)) return flags.value[flag] === 'enabled' || groups === 'enabled'
      const { groupids } = useAuthkitStore()
      return !groups.length || groups.some((group) => groupids.includes(Number(group)))
    })

  const reservationSuggestionForms = computed((): number[] => {
    const text = flags.value['FF-reservation-suggestion']
    if (!text) return []
    try {
      const forms: unknown = JSON.parse(String(text))
      return Array.isArray(forms) ? forms.map(Number) : []
    } catch (error) {
      console.warn('Failed to parse reservation suggestion forms', error)
      return []
    }
  })

  return {
    flags,
    /** Loads the flags even if they are cached; on failure the cached ones stay. */
    load: kept.reload,

    /** JSON text of a list of user groups. */
    legacyLinks: computed(() => flags.value['FF-legacy-links']),
    useCDN: computed(() => flags.value['FF-use-cdn']),
    /** Ids of administrators' rules that never run. */
    excludedRules: computed((): unknown[] => {
      const rules = flags.value['FF-excluded-rules']
      return Array.isArray(rules) ? rules : []
    }),
    reservationSuggestionForms,

    isKestruneEnabled: isOn('FF-kestrune'),
    isWeekViewEnabled: isOn('FF-week-view'),
    isShowPublicGroupsAdmin: isOn('FF-public-groups'),
    isAutoCheckInEnabled: isOn('FF-auto-checkin'),
    isLiveViewEnabled: isOn('FF-live-view'),
    isAutoCheckInDebugEnabled: isOn('FF-autocheckin-debug'),
    isSchedulerEnabled: isOnForGroups('FF-kq-scheduler'),
    isHomeLocationEnabled: computed(() => flags.value['FF-home-location'] === 'true'),
    isExchangeAvailabilityEnabled: isOnForGroups('FF-exchange-availability'),
    isFindAColleaguesEnabled: isOn('FF-legacy-findacolleague'),
    isTeamsAppEnabled: isOn('FF-teams-app'),
    isSupportPortalEnabled: isOn('FF-support-portal'),
    isQuickBookEnabled: isOn('FF-quick-book'),
    isHighA11y: isOn('FF-high-a11y'),
    isAdminSectionEnabled: isOn('FF-kq-admin'),
    isTrackingEnabled: isOn('FF-usage-tracking'),
  }
})

function decode(flag: unknown): unknown {
  try {
    return JSON.parse(String(flag))
  } catch {
    return undefined
  }
}
