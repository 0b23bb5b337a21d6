import { inject, type InjectionKey } from 'vue'
import type { ServerTimezone } from '@/core/records/serverTimezone'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useUserstatusStore } from '@/people/userstatusStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import type { LocationWithZone, ZoneMap } from './zones/timezoneInfo'

/** The parts of the stores that the pickers use, under the stores' names. */
export interface PickerServices {
  settings: {
    allTimezones: readonly ServerTimezone[] | null
    tz_map: ZoneMap
    /** Minutes between offered times. */
    timeIntervalResolution: number
    /** "08:00:00" */
    startofday: string
  }
  userProfile: {
    /** 0 Sunday to 6 Saturday. */
    weekStartDayIndex: number
    forceTimezoneSelector: boolean
  }
  authkit: {
    /** The server's code of the person's zone. */
    timezone?: string
    device_tz_iana: string
  }
  featureFlags: {
    /** Free/busy look-ups in colleagues' calendars are enabled. */
    isExchangeAvailabilityEnabled: boolean
  }
  userstatus: {
    /** Loads the work status of each day, both ends included, into the store's cache. */
    getUserStatus: (from: Date, to: Date) => Promise<unknown>
  }
  locationInfo: {
    /** The location followed by its ancestors. */
    loadAllParents: (locationId: number) => Promise<readonly LocationWithZone[]>
  }
}

/** Provide this to replace the stores where nobody is signed in (the gallery, tests). */
export const pickerServicesKey: InjectionKey<PickerServices> = Symbol('picker services')

export function usePickerServices(): PickerServices {
  return inject(pickerServicesKey, storesOfPerson, true)
}

function storesOfPerson(): PickerServices {
  return {
    settings: useSettingsStore(),
    userProfile: useUserProfileStore(),
    authkit: useAuthkitStore(),
    featureFlags: useFeatureFlagsStore(),
    userstatus: useUserstatusStore(),
    locationInfo: useLocationInfoStore(),
  }
}
