import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { h, ref } from 'vue'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { serve, serveDemo, show } from '@/core/testing'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import type { Booking } from '../useBooking'
import QuickBookButton from './QuickBookButton.vue'

test('what the server refuses can be booked with another press, and two at once book once', async () => {
  await serveDemo()
  serve('GetEnabledRules', [])
  const saves = serve('Save6', 409, { id: '9' })
  const reservation = new ReservationOccurrence({ timezone: 'UTC' })
  const booking = { reservation, reservationAt: () => reservation } as unknown as Booking
  const isSignedIn = ref(false)
  await show({
    render: () => [
      isSignedIn.value && h(QuickBookButton, { booking, location: { id: 1, name: 'Anchor' } }),
      h(ModalRoot),
    ],
  })
  await signInToDemo()
  isSignedIn.value = true

  const book = page.getByRole('button', { name: 'Quick book' })
  await expect.element(book).toHaveAttribute('aria-disabled', 'false')
  await book.dblClick()
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  expect(saves).toHaveLength(1)
  await expect.element(book).toHaveAttribute('aria-disabled', 'false')

  await book.dblClick()
  await expect.element(book).toHaveAttribute('aria-disabled', 'true')
  await expect.poll(() => saves.length).toBe(2)
})
