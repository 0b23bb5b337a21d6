/*
 * Mounts the slide-up with one colleague at place 7 and checks that it recovers when reading
 * people fails, and that its search can come up empty.
 */
import { expect, test } from 'vitest'
import { defineComponent, h, Suspense } from 'vue'
import { serve, serveDemo, show } from '@/core/testing'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import ColleaguesSlideUp from './ColleaguesSlideUp.vue'

test('people who can’t be read are asked for again', async () => {
  await serveDemo()
  // The first read fails and the second gives the name, so “Tomasz” can appear only after a retry.
  serve('GetFullUsersById', 500, [{ id: 4, name: 'Tomasz' }])
  const [startdate, enddate] = [new Date(2026, 5, 9, 9), new Date(2026, 5, 9, 10)]
  const stay = { reservationid: '1', occurrencedate: startdate, startdate, enddate, subject: '' }
  const props = {
    locationId: 7,
    colleagues: [{ userid: 4, collabgroupids: [], reservations: [{ ...stay, locations: [7] }] }],
    date: startdate,
    refreshPage: () => {},
  }
  // Signing in and caching the place come before mounting, and the async `setup` needs the
  // `Suspense` below.
  const SignedIn = defineComponent({
    async setup() {
      await signInToDemo()
      useLocationInfoStore().updateCache([{ id: 7, name: 'Beacon' }])
      return () => [h(ColleaguesSlideUp, props), h(ModalRoot)]
    },
  })
  const page = await show({
    render: () => h(Suspense, null, { default: () => h('div', [h(SignedIn)]) }),
  })
  // The alert's only button asks again.
  await page.getByRole('alert').getByRole('button').click()
  await expect.element(page.getByText('Tomasz').first()).toBeVisible()
  // Fits nobody listed, as the one colleague is Tomasz.
  await page.getByRole('textbox').fill('Ada')
  await expect.element(page.getByText('No results')).toBeVisible()
})
