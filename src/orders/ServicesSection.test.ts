/*
 * Drives the services section in a browser against demo data, the way a user would, and checks
 * what ends up in the reservation. `open` holds the reservation as reactive state and writes the
 * section's changes back into it, so each test can read the result there. Services and orders
 * depend on each other: an order brings its service along, and removing one has to clear up the
 * other.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, reactive, ref } from 'vue'
import type { ReservationOccurrence, ServiceOrder } from '@/core/records/reservations/reservation'
import type { Service } from '@/core/records/reservations/service'
import { expectAccessible, serveDemo, show } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import ServicesSection from './ServicesSection.vue'

const CATERING = 2
/**
 * An order as the server would return it, with ids of its own. Tests spread it instead of changing
 * it, since they share it.
 */
const coffee: ServiceOrder = {
  serviceid: CATERING,
  serviceorderid: 4,
  servingtimeoptions: 3,
  servingtime: 15,
  orderitems: [{ serviceorderitemid: 9, serviceitemoptionid: 10, quantity: 2 }],
}

/** Renders the section for a reservation from 9:00 to 17:00. */
async function open(
  given: Partial<ReservationOccurrence> = {},
  isOffered: (service: Service) => boolean = () => true,
) {
  // Has to come before the sign-in and the settings, which load from the demo.
  await serveDemo()
  const services = ref<Service[]>([])
  const reservation = reactive({
    startdate: new Date(2027, 4, 3, 9),
    enddate: new Date(2027, 4, 3, 17),
    services: [] as number[],
    orders: [] as ServiceOrder[],
    ...given,
  }) as ReservationOccurrence
  // Stands in for the parent of the section. It renders the section only once services have
  // loaded, and `ModalRoot` gives the panels a place to appear.
  const Page = defineComponent({
    render: () => [
      services.value.length > 0 &&
        h(ServicesSection, {
          reservation,
          services: services.value.filter(isOffered),
          // Without this write-back the section would keep showing the old choice.
          setServices: (ids: number[]) => (reservation.services = ids),
          setOrders: (orders: ServiceOrder[]) => (reservation.orders = orders),
        }),
      h(ModalRoot),
    ],
  })
  const shown = await show(Page)
  await signInToDemo()
  await useSettingsStore().initSettings()
  // Filling the list makes the section appear, so this comes last.
  services.value = useSettingsStore().availableServices
  return { reservation, shown }
}

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * Limited to the dialog, because the page behind it can have buttons with the same name.
 */
const inPanel = (name: string | RegExp) => page.getByRole('dialog').getByRole('button', { name })

test('an order chooses its service, and one that stays empty leaves nothing behind', async () => {
  const { reservation } = await open()
  await button('Catering Show').click()
  await button('Add an order').click()
  // The service is chosen as soon as the order is begun, before it has any items.
  expect(reservation.services).toEqual([CATERING])
  await inPanel('Done').click()
  await expect.poll(() => reservation.services).toEqual([])
  expect(reservation.orders).toEqual([])
})

test('an order shows when it comes and what it costs', async () => {
  const { reservation, shown } = await open()
  await button('Catering Show').click()
  await button('Add an order').click()
  await inPanel('Coffee and tea').click()
  await inPanel('One more').first().click()
  // Two clicks make the quantity of 2 that is expected below.
  await inPanel('One more').first().click()
  await expectAccessible(page.getByRole('dialog'))
  await inPanel('Done').click()
  // Closing the inner panel returns the focus to the item that opened it; the next `Done` closes
  // the order itself.
  await expect.element(inPanel('Coffee and tea')).toHaveFocus()
  await inPanel('Done').click()
  // A new order has no id from the server yet and carries a negative one.
  expect(reservation.orders).toMatchObject([
    { serviceid: CATERING, serviceorderid: -1, orderitems: [{ quantity: 2 }] },
  ])
  await expect.element(shown).toHaveTextContent('At the start')
  await expect.element(shown).toHaveTextContent('Total£13.00')
  await expectAccessible(shown)
})

test('an order keeps what the server knows it by, whatever is typed', async () => {
  const { reservation } = await open({ services: [CATERING], orders: [coffee] })
  await button('Edit').click()
  await inPanel('Change').click()
  const minutes = page.getByLabelText('minutes before the end')
  // Negative numbers and words fall back to the last accepted value, 15, while an empty field
  // counts as 0. The order of the rows matters, since each starts from the value before it.
  for (const [typed, taken] of [
    ['-5', '15'],
    ['soon', '15'],
    ['', '0'],
    ['20', '20'],
  ] as const) {
    await minutes.fill(typed)
    // Sent by hand, so that the field needn't lose focus first.
    await minutes.element().dispatchEvent(new Event('change'))
    await expect.element(minutes).toHaveValue(taken)
  }
  // Everything but the serving time is as it was, including the ids of the order and its item.
  expect(reservation.orders).toEqual([{ ...coffee, servingtime: 20 }])
  await page.getByLabelText('At a fixed time').click()
  await page.getByLabelText('Delivery time').getByRole('combobox').selectOptions('10:30')
  // The chosen time is combined with the day of the reservation.
  expect(reservation.orders[0]?.servingtimedate).toEqual(new Date(2027, 4, 3, 10, 30))
  await inPanel('View order').click()
  await inPanel('Remove').click()
  await expect.poll(() => reservation.orders).toEqual([])
  // The last order takes its service with it.
  expect(reservation.services).toEqual([])
  // The button that had opened the order is gone.
  await expect.poll(() => document.activeElement?.closest('[data-service]')).toBeTruthy()
})

test.for([
  ['chosen', [1, CATERING]],
  ['not chosen', [1]],
] as const)(
  'orders go with their service, which is %s, once that is confirmed',
  async ([, services]) => {
    const { reservation } = await open({ services: [...services], orders: [coffee] })
    const toggle = page.getByRole('checkbox', { name: 'Catering' })
    // `force` skips the check whether something else covers the checkbox.
    await toggle.click({ force: true })
    await button('Cancel').click()
    // Checked in both cases: an order alone makes its service count as chosen, even if the list of
    // services lacks it.
    await expect.element(toggle).toBeChecked()
    expect(reservation.orders).toHaveLength(1)
    await toggle.click({ force: true })
    await inPanel('Remove').click()
    // Service 1 has no part in this and has to stay.
    await expect.poll(() => reservation.services).toEqual([1])
    expect(reservation.orders).toEqual([])
  },
)

test('one line that is no longer offered can go alone', async () => {
  const [line] = coffee.orderitems
  // No service offers this option, so the line has no name to show, only its quantity.
  const lost = { serviceorderitemid: 10, serviceitemoptionid: 999, quantity: 3 }
  const { reservation } = await open({
    services: [CATERING],
    orders: [{ ...coffee, orderitems: [line, lost] as ServiceOrder['orderitems'] }],
  })
  await button('Edit').click()
  await inPanel('View order').click()
  await inPanel(/^Remove, × 3 No longer offered/).click()
  // Only the lost line is gone; the order and its other line are unchanged.
  await expect.poll(() => reservation.orders).toEqual([coffee])
})

test('what the place no longer offers is not ordered unseen', async () => {
  const given = { services: [CATERING], orders: [coffee] }
  // The reservation still holds catering, but the section isn't given it among the services on
  // offer.
  const { reservation, shown } = await open(given, ({ id }) => id !== CATERING)
  await expect.element(shown).toHaveTextContent('No longer offeredCatering')
  await button('Remove, Catering').click()
  await inPanel('Remove').click()
  // Confirming the removal clears the service, and the notice goes with it.
  await expect.poll(() => reservation.services).toEqual([])
  await expect.element(shown).not.toHaveTextContent('No longer offered')
})
