/*
 * Checks a zone display against the real stores, filled from the demo server, since no picker
 * services are provided here. The order matters: serve the demo, sign in, load the settings, and
 * only then set the reservation.
 */
import { expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { serveDemo, show } from '@/core/testing'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { LONDON, NEW_YORK } from '../../demo/zones'
import ReservationTimezoneInfo from './zones/ReservationTimezoneInfo.vue'
import type { ReservationTimezones } from './zones/timezoneInfo'

test('the pickers know the zones of the signed-in person’s organisation', async () => {
  await serveDemo()
  // Starts undefined so that nothing renders, and no zone is looked up, before the stores are
  // filled.
  const reservation = ref<{ locations: number[]; timezone: string }>()
  // Writes the zone codes and then the IANA names as one line.
  const ready = ({ all_timezones, all_timezones_iana }: ReservationTimezones) =>
    [all_timezones, all_timezones_iana].flat().join(' | ')
  const screen = await show(
    defineComponent({
      render: () =>
        reservation.value &&
        h(ReservationTimezoneInfo, { reservation: reservation.value }, { ready }),
    }),
  )
  await signInToDemo()
  await useSettingsStore().initSettings()
  const groups = await useLocationInfoStore().getLocationsGroupsList()
  const abroad = groups.filter(({ name }) => name === 'Hudson Works').map(({ id }) => id)
  reservation.value = { locations: abroad, timezone: LONDON }
  // The reservation's own zone leads and the location's follows. Text is matched in part, so each
  // expectation covers one half of the line.
  await expect.element(screen.getByText(`${LONDON} | ${NEW_YORK}`)).toBeVisible()
  await expect.element(screen.getByText('Europe/London | America/New_York')).toBeVisible()
})
