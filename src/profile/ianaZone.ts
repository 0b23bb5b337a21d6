import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** The IANA name for a server zone code (default: the user's); the device's zone if unknown. */
export function ianaZone(code?: string | null): string {
  const { timezone, getTzIanaCode } = useSettingsStore()
  return getTzIanaCode(code || timezone || '') ?? useAuthkitStore().device_tz_iana
}
