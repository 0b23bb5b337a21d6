import { usePickerServices } from '../pickerServices'
import { findDeviceTimezone } from './findDeviceTimezone'
import type { SessionTimezones } from './timezoneInfo'

/** The zones of the device and of the signed-in person, as they are now. */
export function useSessionTimezones(): SessionTimezones {
  const { settings, authkit } = usePickerServices()
  const session = authkit.timezone ?? ''
  return {
    ...findDeviceTimezone(settings.allTimezones, authkit.device_tz_iana),
    session,
    session_iana: settings.tz_map[session] ?? null,
  }
}
