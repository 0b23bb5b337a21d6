/*
 * Browser tests that mount a chat in its real frame and body and answer its requests with stubs.
 * Each test calls `ask`, which serves a statechart with one question, and then presses buttons as
 * a user would. Answers are read back from the context that the chat writes to the server, so the
 * whole way from widget to request is covered. Where `serve` gets several replies, they are used
 * in turn, which is how a failure is followed by a successful retry.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, ref } from 'vue'
import type { ChatContext, ChatOption, ChatStepMeta } from '@/core/records/chat'
import { FIELD_DATATYPES } from '@/core/codes'
import { serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import ChatBody from '../ChatBody.vue'
import ChatFrame from '../ChatFrame.vue'

/** Opens a chat that asks one question. */
async function ask(
  options: ChatOption[],
  meta: ChatStepMeta = {},
  stored: Partial<ChatContext> = {},
  endMeta?: ChatStepMeta,
) {
  const demo = await serveDemo()
  // The chat is mounted only after sign-in and after its endpoints are stubbed, so that its first
  // requests already meet the stubs.
  const isOpen = ref(false)
  const shown = await show({
    render: () => [
      h(ModalRoot),
      isOpen.value &&
        h(ChatFrame, { label: 'Chat', isPinned: true }, () =>
          h(ChatBody, { chatId: 'test', instanceId: null }),
        ),
    ],
  })
  await signInToDemo()
  // `meta` is spread last, so a test can override any of the fields above it. The answer is stored
  // under `given`, which is where `answered` looks for it.
  const question = {
    meta: {
      widget: 'options',
      actionType: 'userInput',
      contextProperty: 'given',
      options,
      ...meta,
    },
    on: { NEXT: { target: 'end', actions: 'setContext' } },
  }
  const states = { question, end: { entry: 'syncContext', meta: endMeta } }
  const chat = { chatid: 'test', instanceid: '7' }
  serve('webapi/chat/definition/test', {
    ...chat,
    statechart: JSON.stringify({ initial: 'question', states }),
  })
  // The chat is opened without an instance, so the id in this path has to be the one that the
  // definition above returns.
  serve('webapi/chat/context/7', { ...chat, ...stored })
  const written = serve('webapi/chat/updatecontext', {})
  isOpen.value = true
  return {
    shown,
    demo,
    written,
    // The write follows the press with a delay. Until the last one contains an answer, the
    // assertion throws and `waitFor` tries again. An answer of `null` would count, as only
    // undefined is refused.
    answered: () =>
      vi.waitFor(() => {
        const last = written.at(-1)?.body as ChatContext | undefined
        expect(last?.chat_answers.given).toBeDefined()
        return last?.chat_answers.given?.value
      }),
  }
}

/**
 * Script text with the data embedded as JSON, so a gap in a list has to be written as `null`.
 */
const find = (data: unknown) => `fns.runtime.exec(${JSON.stringify(data)})`

/**
 * Without `exact`, a name would also match longer ones that contain it, and a click needs a single
 * match.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click()

test('people and groups are offered by weight, and one of them is taken', async () => {
  const { shown, answered } = await ask([
    {
      widget: 'peopleSuggestions',
      code: find({
        contacts: [
          { id: 2, w: 0.2 },
          { id: 3, w: 0.5 },
        ],
        collabgroups: [{ id: '1', w: 0.9, reason: 'You belong to it' }],
      }),
    },
  ])
  const cards = shown.getByRole('listitem')
  // The weights 0.9, 0.5 and 0.2 put the group first, although the contacts precede it in the
  // data.
  await expect.element(cards.first()).toHaveTextContent('You belong to it')
  expect(cards.elements()).toHaveLength(3)
  await cards.first().getByRole('button').click()
  // The script gave the id as the string '1', but the answer holds a number. The list of people is
  // sent even though it is empty.
  expect(await answered()).toEqual({ userids: [], collabgroups: [1] })
})

test('buildings are found page by page, and answered in the order of their ticks', async () => {
  const { answered, demo } = await ask([{ widget: 'buildingSelector', textString: 'Find one' }])
  await press('Find one')
  const panel = page.getByRole('dialog', { name: 'Find one' })
  const rows = panel.getByRole('listitem')
  const buildings = ({ url, headers }: AskedRequest) => demo.fetch(new Request(url, { headers }))
  // The first and third requests are passed on to the demo server, while the second, which loads
  // more results, fails.
  const searches = serve('getdata/buildings', buildings, 500, buildings)
  await panel.getByRole('textbox').fill('e')
  await expect.poll(() => rows.elements().length).toBe(10)

  await press('Load more results')
  await expect.element(panel.getByRole('alert')).toBeVisible()
  // A failed page must not take away the rows that are already there.
  expect(rows.elements()).toHaveLength(10)
  await press('Try again')
  await expect.poll(() => rows.elements().length).toBe(20)
  // The retry asks for offset 10 again, so no page is skipped. The count is requested only with
  // the first page.
  expect(
    searches.map(({ headers }) => [headers.get('pagination.offset'), headers.get('withcount')]),
  ).toEqual([
    ['0', 'true'],
    ['10', 'false'],
    ['10', 'false'],
  ])

  // The second click on Study Centre Bath takes its tick away again, which leaves Harbour House
  // before Hudson Works.
  const names = ['Study Centre Bath', 'Harbour House', 'Study Centre Bath', 'Hudson Works']
  for (const name of names) await panel.getByRole('button', { name }).click()
  await press('Confirm')
  const [first, second] = (await answered()) as number[]
  const chosen = await Promise.all(
    [first, second].map((id) => useLocationInfoStore().loadById(id ?? 0)),
  )
  expect(chosen.map((place) => place?.name)).toEqual(['Harbour House', 'Hudson Works'])
})

test('a form asks in its own order, and a date is the same for whoever reads the answer', async () => {
  // Deliberately out of order: `displayorder` puts the number plate before the date. Nameless has
  // no `fieldname`, so it can be filled in but has no key in the answer.
  const fields = [
    { fieldname: 'ready', name: 'Ready by', datatype: FIELD_DATATYPES.DATE, displayorder: 2 },
    { fieldname: 'plate', name: 'Number plate', datatype: FIELD_DATATYPES.TEXT, displayorder: 1 },
    { name: 'Nameless', datatype: FIELD_DATATYPES.TEXT, displayorder: 3 },
    { fieldname: 'badge', name: 'Badge', datatype: FIELD_DATATYPES.CHECKBOX, displayorder: 4 },
  ]
  const asked = serve('getchatformfields', 500, { fields })
  const { answered } = await ask([{ widget: 'customFields', textString: 'Answer them', formId: 2 }])
  await press('Answer them')
  await press('Try again')
  expect(asked.at(-1)?.body).toEqual({ formId: 2 })
  const panel = page.getByRole('dialog', { name: 'Answer them' })
  await panel.getByLabelText('Number plate').fill('NV 12')
  await panel.getByLabelText('Nameless').fill('lost')
  const labels = panel.getByRole('textbox').elements()
  expect(labels[0]).toHaveValue('NV 12')
  // Closing is not answering, and it keeps what was typed: the plate isn't filled in again below,
  // yet it is in the answer.
  await panel.getByRole('button', { name: 'Close' }).click()

  await press('Answer them')
  await panel.getByRole('group', { name: 'Ready by' }).getByRole('button').first().click()
  await page.getByRole('gridcell', { name: '15', exact: true }).click()
  await press('Confirm')
  // The picked day is written as midnight UTC whatever the browser's time zone, so it reads as the
  // 15th everywhere. The month is left open because it depends on when the test runs. An untouched
  // checkbox is sent as `null`.
  expect(await answered()).toEqual({
    ready: expect.stringMatching(/-15T00:00:00.000Z$/),
    plate: 'NV 12',
    badge: null,
  })
})

// `result` becomes the meta of the `end` state. A step that stores a reservation in the result
// bucket is what makes this a chat that books.
test.each([
  { purpose: 'books', result: { contextBucket: 'result', contextProperty: 'reservation' } },
  { purpose: 'only asks', result: undefined },
] as const)('a past day can be picked unless the chat books: it $purpose', async ({ result }) => {
  const day = { widget: 'dateSelector', textString: 'Another day' }
  const { answered } = await ask([day], {}, {}, result)
  await press('Another day')
  const pick = async (month: string) => {
    await press(month)
    // Playwright refuses to click a disabled cell.
    const cell = page.getByRole('gridcell', { name: '15', exact: true }).element()
    // A dispatched event skips that check, so the past day is really clicked and has to refuse by
    // itself.
    cell.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  }
  await pick('Previous month')
  // When booking, the first pick has no effect and a second one, a year later, supplies the
  // answer. Run in June 2026, that is 15 May 2026 refused and 15 May 2027 taken.
  if (result) await pick('Next year')
  expect(Date.parse(String(await answered())) > Date.now()).toBe(!!result)
})

test('a link to another chat says when it fails, and takes the reservation along', async () => {
  const reservation = { dataType: 'reservationConfirmation', value: { reservationid: 9 } }
  const { written } = await ask(
    [{ widget: 'chatLink', chatId: 'feedback' }],
    {},
    { result: { reservation } },
  )
  const begun = serve('definition/feedback', 500, { chatid: 'feedback', instanceid: '8' })
  await press('Tell us something')
  await expect.element(page.getByRole('alert')).toBeVisible()
  await press('Tell us something')
  // The other chat starts as instance 8 without answers, and gets the reservation taken out of its
  // `value` wrapper.
  await expect
    .poll(() => written.at(-1)?.body)
    .toMatchObject({
      instanceid: '8',
      related_reservation: { reservationid: 9 },
      chat_answers: {},
    })
  expect(begun).toHaveLength(2)
})

test('only web pages are opened beside the application', async () => {
  // Keeps real windows from opening. With `noopener`, the browser's own `open` returns `null` too.
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  await ask([
    {
      widget: 'navigate',
      code: find([
        { label: 'Rules', url: 'https://norvale.example/rules' },
        { label: 'Trick', url: 'javascript:alert(1)' },
        { label: 'No booking', path: 6 },
      ]),
    },
  ])
  await press('Trick')
  await press('No booking')
  await expect.poll(() => page.getByRole('alert').elements().length).toBe(2)
  await press('Rules')
  // The whole list of calls is compared, which proves that the two refused links never reached
  // `open`.
  expect(open.mock.calls).toEqual([
    ['https://norvale.example/rules', '_blank', 'noopener,noreferrer'],
  ])
  open.mockRestore()
})

test('a gap in the list of a script takes away none of its other choices', async () => {
  const place = { id: 1, w: 1 }
  // Each script has a `null` in a different place: before a choice, after one, among the contacts,
  // and in a value that is itself the answer.
  const { shown, answered } = await ask([
    { widget: 'dynamicOptions', code: find([null, { widget: 'staticValue', textString: 'Now' }]) },
    { widget: 'navigate', code: find([{ label: 'Rules' }, null]) },
    { widget: 'peopleSuggestions', code: find({ contacts: [null, { id: 2, w: 1 }] }) },
    { widget: 'computedValue', textString: 'All of it', code: find([null, place]) },
  ])
  for (const name of ['Now', 'Rules'])
    await expect.element(page.getByRole('button', { name, exact: true })).toBeVisible()
  // One card for the real contact and none for the gap.
  await expect.poll(() => shown.getByRole('listitem').elements().length).toBe(1)
  // What a script has worked out as the answer itself is left as it is.
  await press('All of it')
  expect(await answered()).toEqual([null, place])
})
