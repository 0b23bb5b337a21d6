import { computed, shallowRef } from 'vue'
import type { ScannedUrlAction } from '@/core/appLinks'
import { panelconfirmregistration, panelregister } from '@/core/endpoints/panels'
import type { LocationRecord } from '@/core/records/places/location'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useIntlStore } from '@/session/intlStore'
import { useToastStore } from '@/ui/toasts/toastStore'

type FirstCode = Extract<ScannedUrlAction, { action: 'panelregister' }>
type LastCode = Extract<ScannedUrlAction, { action: 'panelconfirmation' }>

/**
 * Registers a room panel (the screen beside a door) for a place, in three scans: the panel's code,
 * the place's code, then the panel's confirmation code. The phone only relays the proof to the
 * server. A failed step rejects, and the same code can be scanned again.
 */
export function usePanelRegistration() {
  const current = shallowRef<{ deviceid: string; place?: LocationRecord }>()
  /** Proves to the server that the first and the last scan come from the same phone. */
  let phonenonce: string | undefined
  /** The `hmac` of the last registered panel, whose code may still be in front of the camera. */
  let finished: string | undefined

  async function start({ deviceid, devicenonce }: FirstCode) {
    if (current.value?.deviceid === deviceid) return
    const mine = (current.value = { deviceid })
    phonenonce ??= crypto.randomUUID()
    try {
      await panelregister({ deviceid, devicenonce, phonenonce })
    } catch (error) {
      if (current.value === mine) end()
      throw error
    }
  }

  async function choosePlace(id: string) {
    const registration = current.value
    const place = await useLocationInfoStore().loadById(id)
    if (registration && place && current.value?.deviceid === registration.deviceid)
      current.value = { ...registration, place }
    return !!place
  }

  /** False when there is nothing to confirm. */
  async function confirm({ deviceid, devicenonce, hmac }: LastCode) {
    if (finished === hmac) return true
    const registration = current.value
    if (registration?.deviceid !== deviceid || !phonenonce) return false
    const { place } = registration
    // No place yet. The panel shows this code at once, so it may have been scanned too early.
    if (!place) return true
    await panelconfirmregistration({
      deviceid,
      devicenonce,
      hmac,
      phonenonce,
      locations: [place.id],
      settings: settingsOf(place),
    })
    finished = hmac
    end()
    useToastStore().addSuccess(useIntlStore().t('mobile.scanner.panel-done', { name: place.name }))
    return true
  }

  function end() {
    current.value = undefined
  }

  return {
    /** What to scan next, while a panel is being registered. */
    hint: computed(() => {
      if (!current.value) return undefined
      const { t } = useIntlStore()
      const { place } = current.value
      return place
        ? t('mobile.scanner.panel-last-step', { name: place.name })
        : t('mobile.scanner.panel-place-step')
    }),
    start,
    choosePlace,
    confirm,
    end,
  }
}

/** The panel's settings: the place's zone and working hours, and the current user's language. */
function settingsOf({ settings = [] }: LocationRecord) {
  const valueOf = (wanted: string) => settings.find(({ id }) => id === wanted)?.value
  return {
    timezone: valueOf('TimeZone'),
    startofday: valueOf('StartOfDay'),
    endofday: valueOf('EndOfDay'),
    workingdays: valueOf('WorkingDays'),
    language: useIntlStore().primaryLocale,
  }
}
