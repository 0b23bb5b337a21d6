import { inject, type InjectionKey } from 'vue'
import type { LocationWithZone, ZoneMap } from './zones/timezoneInfo'
import type { ServerTimezone } from '@/core/records/serverTimezone'

/** What the pickers read of the signed-in person's data. The stores of those names satisfy it. */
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
    /** Colleagues' calendars can be looked into. */
    isExchangeAvailabilityEnabled: boolean
  }
  userstatus: {
    /** Loads the work status of each day, both ends included, into the store's cache. */
    getUserStatus: (from: Date, to: Date, headers: Record<string, string>) => Promise<unknown>
  }
  locationInfo: {
    /** The location followed by its ancestors. */
    loadAllParents: (locationId: number) => Promise<readonly LocationWithZone[]>
  }
}

/** Provided once, at the application's root. */
export const pickerServicesKey: InjectionKey<PickerServices> = Symbol('picker services')

export function usePickerServices(): PickerServices {
  const services = inject(pickerServicesKey)
  if (!services) throw new Error('The pickers have no services: provide pickerServicesKey')
  return services
}
