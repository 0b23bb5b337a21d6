import { expect, test } from 'vitest'
import { MIN_DATE } from '@/core/codes'
import { convertDateToASPNET, zonedWallClockToUtc } from '@/core/dates/dates'
import { loadReservationOccurrence } from '@/core/endpoints/reservations'
import { serve, serveDemo } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useToastStore } from '@/ui/toasts/toastStore'
import { addSavedToast } from './tellSaved'

test('the notice finds the saved date also where clocks differ from those of its place', async () => {
  await serveDemo()
  await signInToDemo()
  await useSettingsStore().initSettings()
  const asked = serve('loadreservationoccurrence', null)
  const zones = Object.entries(useSettingsStore().tz_map)
  const evening = new Date(2026, 5, 10, 23, 30)

  async function readFor(occurrenceDate: Date | null, zone: string) {
    const code = zones.find(([, name]) => name === zone)?.[0]
    expect(code).toBeDefined()
    addSavedToast(
      { id: '7', occurrence: { occurrenceDate: convertDateToASPNET(occurrenceDate) } },
      code,
    )
    const { occurrenceDate: occurrencedate = '' } = useToastStore().toastsList.at(-1) ?? {}
    await loadReservationOccurrence({ reservationid: '7', occurrencedate })
    return asked.at(-1)?.body
  }

  for (const zone of ['America/New_York', 'Europe/London'])
    expect(await readFor(evening, zone)).toMatchObject({
      occurrencedate: zonedWallClockToUtc(evening, zone).toISOString(),
    })
  expect(await readFor(null, 'America/New_York')).toMatchObject({ occurrencedate: MIN_DATE })
})
