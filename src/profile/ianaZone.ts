import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** The name of a zone of the server's; without a code, of the person's own. */
export function ianaZone(code?: string | null): string {
  const { timezone, getTzIanaCode } = useSettingsStore()
  return getTzIanaCode(code || timezone || '') ?? useAuthkitStore().device_tz_iana
}
