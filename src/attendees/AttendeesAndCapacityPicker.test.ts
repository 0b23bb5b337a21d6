import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, Suspense } from 'vue'
import { ATTENDEE_LOCATION, ATTENDEE_TYPE, USER_STATUS } from '@/core/codes'
import { Attendee } from '@/core/records/people/attendee'
import { expectAccessible, serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import AttendeesAndCapacityPicker from './AttendeesAndCapacityPicker.vue'
import type { AttendeeList } from './attendeeList'

const { HOST, REQUIRED, OPTIONAL } = ATTENDEE_TYPE
const { PHYSICAL, REMOTE } = ATTENDEE_LOCATION
const start = new Date(2026, 2, 2, 9)
const end = new Date(2026, 2, 2, 10)

const button = (name: string | RegExp) => page.getByRole('button', { name })
const row = (name: string) => page.getByRole('listitem').filter({ hasText: name })

function attendee(userid: number, more: Partial<Attendee> = {}) {
  return new Attendee({ userid, attendeetype: REQUIRED, directassign: true, ...more })
}

async function open(attendees: AttendeeList, props: Record<string, unknown> = {}) {
  const confirmed: AttendeeList[] = []
  const SignedIn = defineComponent({
    async setup() {
      const [users, navigator] = [useUserStore(), useSlideUpNavigatorStore()]
      await signInToDemo()
      await users.loadUsers()
      navigator.push('people')
      return () =>
        h(AttendeesAndCapacityPicker, {
          slideUp: 'people',
          attendees,
          startDate: start,
          endDate: end,
          isManageAttendees: true,
          onConfirm: (list: AttendeeList) => confirmed.push(list),
          ...props,
        })
    },
  })
  await show({
    render: () => h(Suspense, null, { default: () => h('div', [h(ModalRoot), h(SignedIn)]) }),
  })
  await expect.element(page.getByRole('dialog')).toBeVisible()
  return confirmed
}

/** Each attendee's user id, type and physical location. */
const told = (list: AttendeeList = []) =>
  list.map(({ userid, attendeetype, physicallocation }) => [userid, attendeetype, physicallocation])

beforeEach(async () => {
  await serveDemo()
})

test('a person is found while typing, added from where they work, and handed over on confirm', async () => {
  serve('getcontactstatus', ({ body }: AskedRequest) =>
    (body as { userids: number[] }).userids.map((userid) => ({
      userid,
      status: [{ date: '2026-03-02T00:00:00Z', status: [USER_STATUS.AT_HOME], explicit: true }],
    })),
  )
  const before = [attendee(1, { attendeetype: HOST })]
  const confirmed = await open(before)
  await expect.element(button('Confirm')).not.toBeInTheDocument()

  await page.getByRole('textbox').fill('tomasz')
  await row('Tomasz').getByRole('button', { name: 'Required' }).click()
  await expect.element(page.getByRole('heading', { name: 'Remote' })).toBeVisible()
  await expectAccessible(page.getByRole('dialog'))
  await button('Confirm').click()
  expect(told(confirmed[0]).slice(1)).toEqual([[expect.any(Number), REQUIRED, REMOTE]])
  expect(before).toHaveLength(1)
})

test('several are made optional at once, and who is left alone stays', async () => {
  const confirmed = await open([attendee(2), attendee(3), attendee(4)])
  await page.getByRole('button', { name: 'Select', exact: true }).first().click()
  const boxes = page.getByRole('checkbox')
  await boxes.nth(0).click()
  await boxes.nth(1).click()
  await button('Edit 2 selected').click()
  await page.getByRole('button', { name: 'Optional', exact: true }).click()
  await expect.element(button('Optional (2)')).toBeVisible()
  await button('Confirm').click()
  expect(confirmed[0]?.map(({ attendeetype }) => attendeetype)).toEqual([
    REQUIRED,
    OPTIONAL,
    OPTIONAL,
  ])
})

test.for([true, false])('a host can become an attendee, not the last one (%s)', async (isApart) => {
  const hosts = [1, 2].map((userid) => attendee(userid, { attendeetype: HOST }))
  const confirmed = await open(hosts, { shouldNotShowHosts: isApart })
  await page.getByRole('textbox').fill('tomasz')
  await row('Tomasz').getByRole('button', { name: 'Required' }).click()
  await page.getByRole('textbox').fill('mira')
  await expect.element(row('Mira')).toHaveTextContent(/Host$/)
  await expect.element(row('Mira').getByRole('button')).not.toBeInTheDocument()
  await button('Close').last().click()
  await button('Confirm').click()
  expect(confirmed[0]).toMatchObject([
    { userid: 1, attendeetype: HOST },
    { userid: 2, attendeetype: REQUIRED },
  ])
})

test('only those of the open tab are given another part, also when others are chosen', async () => {
  const confirmed = await open([
    attendee(2, { attendeetype: HOST }),
    attendee(3, { attendeetype: OPTIONAL }),
  ])
  await page.getByRole('button', { name: 'Select', exact: true }).first().click()
  await page.getByRole('checkbox').click()
  await button('Optional (1)').click()
  await page.getByRole('checkbox').click()
  await button('Edit 2 selected').click()
  await page.getByRole('button', { name: 'Required', exact: true }).click()
  await button('Confirm').click()
  expect(confirmed[0]).toMatchObject([
    { userid: 2, attendeetype: HOST },
    { userid: 3, attendeetype: REQUIRED },
  ])
})

test('of two hosts who are chosen at once, one stays a host', async () => {
  let answer = () => {}
  const later = new Promise<void>((resolve) => (answer = resolve))
  serve('getcontactstatus', () => later.then(() => []))
  const hosts = [1, 2].map((userid) => attendee(userid, { attendeetype: HOST }))
  const confirmed = await open(hosts, { shouldNotShowHosts: true })
  await page.getByRole('textbox').fill('example')
  await row('Tomasz').getByRole('button', { name: 'Required' }).click()
  await row('Mira').getByRole('button', { name: 'Required' }).click()
  answer()
  await button('Confirm').click()
  expect(told(confirmed[0]).map(([, type]) => type)).toEqual([HOST, REQUIRED])
})

test('all of a group are invited to the place from which it was opened', async () => {
  const member = attendee(2, {
    directassign: false,
    collabgroups: [{ collabgroupid: 9, collabgrouptype: 1 }],
    physicallocation: REMOTE,
  })
  const confirmed = await open([member])
  await button('View Floor 4').click()
  await expect.element(page.getByText('Not invited (24)')).toBeVisible()
  await expect.element(page.getByText('Showing 1 of 1')).toBeVisible()
  await expect.element(page.getByText('Showing 10 of 24')).toBeVisible()
  // By name, after the member who is invited.
  await expect.element(page.getByRole('listitem').nth(1)).toHaveTextContent('Ana-Sofía')
  expect(
    page
      .getByRole('listitem')
      .filter({ has: button('Required') })
      .elements(),
  ).toHaveLength(10)
  await button(/Add all 24/).click()
  await expect.element(page.getByText('Showing 10 of 25')).toBeVisible()
  await button('Done').click()
  await button('Confirm').click()
  expect(confirmed[0]).toHaveLength(25)
  expect(new Set(confirmed[0]?.map(({ physicallocation }) => physicallocation))).toEqual(
    new Set([REMOTE]),
  )
})

test('listed by location, a group tells its share in the office', async () => {
  serve('collabgroupmembersinoffice', [{ collabgroupid: 5, percentinoffice: 40 }])
  const collabgroups = [{ collabgroupid: 5 }]
  await open([attendee(2, { directassign: false, collabgroups })])
  await expect.element(page.getByText('Part of group, 40% in the office')).toBeVisible()
})

test('a failed search says so and can be tried again; Escape leaves only the search', async () => {
  serve('GetContacts', 500, [{ id: 2, name: 'Tomasz Adeyemi' }])
  await open([])
  await page.getByRole('textbox').fill('tom')
  await button('Try again').click()
  await expect.element(row('Tomasz')).toBeVisible()
  await page.getByRole('textbox').click()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByText('No required attendees')).toBeVisible()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await expect.element(page.getByRole('dialog')).toBeVisible()
})

test('someone from outside becomes a contact with a new organisation, also after a failure', async () => {
  const organisations = serve('saveorganisation', { id: 77, name: 'Nova' })
  const saves = serve('UsersWS.svc/Save6', 500, { id: 990, name: 'Jane D' })
  const confirmed = await open([])
  await page.getByRole('textbox').fill('Jane D')
  await expect.element(page.getByRole('status')).toHaveTextContent('No results')
  await button('Add “Jane D” as a new contact').click()
  await page.getByRole('textbox', { name: 'Email address 1' }).fill('jane@nova.example')
  await button(/^Organisation/).click()
  await page.getByRole('textbox', { name: 'Filter' }).fill(' Nova ')
  await button('Add “Nova”').click()
  await button('Create and add contact').click()
  await button('Try again').click()
  await button('Confirm').click()
  expect(told(confirmed[0])).toEqual([[990, REQUIRED, PHYSICAL]])
  expect(organisations.map(({ body }) => body)).toEqual([{ name: 'Nova' }])
  expect(saves).toHaveLength(2)
  expect(saves[1]?.body).toMatchObject({
    userId: -1,
    name: 'Jane D',
    email: 'jane@nova.example',
    emails: [],
    organisationid: 77,
  })
})

test('whoever is sought by their address gets their invitation there', async () => {
  const saves = serve('UsersWS.svc/Save6', { id: 990, name: 'jane@nova.example' })
  const confirmed = await open([])
  await page.getByRole('textbox').fill('jane@nova.example')
  await button('Add “jane@nova.example” as a new contact').click()
  await button('Create and add contact').click()
  await button('Confirm').click()
  expect(told(confirmed[0])).toEqual([[990, REQUIRED, PHYSICAL]])
  expect(saves[0]?.body).toMatchObject({ email: 'jane@nova.example' })
})

test('on a phone too, Escape after a press among the results leaves only the search', async () => {
  await page.viewport(390, 844)
  serve('GetContacts', [{ id: 2, name: 'Tomasz Adeyemi' }])
  await open([attendee(2), attendee(3)])
  await page.getByRole('textbox').fill('tom')
  await button(/Already added/).click()
  await expect.element(button(/Already added/)).not.toBeInTheDocument()
  await userEvent.keyboard('{Escape}')
  await expect.element(button('Required (1)')).toBeVisible()
  await expect.element(button('Confirm')).toBeVisible()
})
