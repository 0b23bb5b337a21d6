import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { serve, serveDemo, show } from '@/core/testing'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import FindColleaguePanel from './FindColleaguePanel.vue'

const layer = {
  guid: 'find-a-colleague',
  name: 'Who is where',
  layertype: 3,
  layer_visible: true,
  nodatamsg: 'Not in today',
}

test('leads to the desk, and says so when there is none', async () => {
  await serveDemo()
  serve(
    'ReservationSummaryByLocationAndHostOrAttendee',
    JSON.stringify([]),
    500,
    JSON.stringify([
      { LocationID: 1, FloorplanID: 0 },
      { LocationID: 2, FloorplanID: 7 },
    ]),
  )
  const onFind = vi.fn()
  const props = { layer, reservation: new ReservationOccurrence(), onFind }
  await show({ render: () => [h(FindColleaguePanel, props), h(ModalRoot)] })
  await signInToDemo()
  await page.getByRole('textbox').fill('Tomasz')
  const target = page.getByRole('listitem').getByRole('button')
  for (const answer of ['Not in today', /500/]) {
    await target.click()
    await expect.element(page.getByText(answer)).toBeVisible()
    await page.getByRole('button', { name: 'OK' }).click()
  }
  await target.click()
  await expect.poll(() => onFind.mock.calls).toEqual([[2]])
})
