import { expect, onTestFinished, test } from 'vitest'
import { cdp, page } from 'vitest/browser'
import type { ChatOption, ChatStepMeta, StoredChat } from '@/core/records/chat'
import { serve } from '@/core/testing'
import { openChat } from '../openChat'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const match = page.getByRole('button', { name: /Match found/ })
const alerts = page.getByRole('alert')

const choice = (textString: string, value: unknown = textString): ChatOption => ({
  widget: 'staticValue',
  textString,
  value,
})

function question(name: string, options: ChatOption[], target: string, meta: ChatStepMeta = {}) {
  return {
    meta: {
      widget: 'options',
      actionType: 'userInput',
      dataType: 'text',
      contextProperty: name,
      options,
      ...meta,
    },
    on: { NEXT: { target, actions: ['setContext', 'syncContext'] } },
  }
}

const text = (textString: string) => ({ meta: { widget: 'textMessage', textString } })

/** Opens a chat with these steps. The server's chat id differs from the one in the URL. */
async function open(states: object, chart: object = {}, stored: object = {}) {
  const statechart = JSON.stringify({ initial: Object.keys(states)[0], states, ...chart })
  for (const path of ['definition/alias', 'definition/alias/7'])
    serve(path, { chatid: 'own', instanceid: '7', statechart })
  const contextReads = serve('chat/context/7', { chat_answers: {}, ...stored })
  const writes = serve('chat/updatecontext', {})
  await openChat('alias')
  return { contextReads, written: () => writes.at(-1)?.body as StoredChat | undefined }
}

const matching = { meta: { bestMatchPath: 'webapi/best' } }

function serveMatch() {
  const reservationsuggestion = {
    startdate: '2040-03-05T09:00:00.000Z',
    enddate: '2040-03-05T17:00:00.000Z',
    timezone: 'Europe/London',
    locations: [],
    attendees: [],
  }
  serve('webapi/best', { suggestions: [{ w: 1, reservationsuggestion }] })
  serve('chatsuggestioncontext', { chat_answers: {} })
}

test('feedback can be changed, and is no longer asked for after going back before its check', async () => {
  serve('showfeedback/7', { feedback_required: true }, { feedback_required: false })
  const { written } = await open({
    day: question('day', [choice('Monday')], 'check'),
    check: {
      invoke: {
        src: 'checkFeedback',
        onDone: [
          { target: 'comment', cond: 'isFeedbackRequired', actions: 'setFeedbackRequired' },
          { target: 'end' },
        ],
      },
    },
    thanks: { meta: { ...text('A word on the chat').meta, isFeedback: true } },
    comment: question('comment', [choice('Good'), choice('Bad')], 'end', {
      contextBucket: 'chat_feedback',
    }),
    end: text('Bye'),
  })
  await button('Monday').click()
  await button('Good').click()
  await button('Edit').last().click()
  await button('Bad').click()
  await expect.poll(written).toMatchObject({
    chatid: 'own',
    chat_feedback: { comment: { value: 'Bad' } },
  })

  await button('Edit').first().click()
  await button('Monday').click()
  await expect.element(page.getByText('Bye')).toBeVisible()
  await expect.element(page.getByText('A word on the chat')).not.toBeInTheDocument()
})

test('a match leads past every step that skips for it, and past code, until the chart ends it', async () => {
  serveMatch()
  const skipped = (name: string, target: string) => {
    const { meta, on } = question(name, [choice(name)], target)
    return { meta, on: { ...on, SKIP: { target, cond: 'isSuggesting' } } }
  }
  await open(
    {
      day: skipped('day', 'people'),
      people: skipped('people', 'code'),
      code: {
        meta: { widget: 'codeExecutor', code: 'fns.runtime.exec(1)' },
        on: { NEXT: 'place' },
      },
      place: skipped('place', 'sure'),
      sure: { ...skipped('sure', 'end'), entry: 'endFastForward' },
      end: {},
    },
    { ...matching, on: { SUGGEST: { actions: ['setFullContext', 'sendSkip'] } } },
  )
  await button('day').click()
  await match.click()
  await expect.element(button('sure')).toBeVisible()
})

test.each([
  ['an answer', {}, true],
  ['the confirmation', { actionType: 'reservationConfirmation' }, false],
  ['the result', { contextBucket: 'result', contextProperty: 'reservation' }, false],
] as const)('a reservation as %s', async (_, meta, staysOpen) => {
  serveMatch()
  const { written } = await open(
    {
      day: question('day', [choice('Monday')], 'about'),
      about: question('about', [choice('This one', { reservationid: 9 })], 'end', meta),
      end: text('Bye'),
    },
    matching,
  )
  await button('Monday').click()
  await expect.element(match).toBeVisible()
  await button('This one').click()
  await expect.poll(() => JSON.stringify(written())).toContain('reservationid')
  await expect.poll(() => button('Edit').elements().length).toBe(staysOpen ? 2 : 0)
  await expect.poll(() => match.elements().length).toBe(staysOpen ? 1 : 0)
})

test('a booked chat offers no Edit when it is reopened and stops before its confirmation', async () => {
  const day = question('day', [choice('Monday')], 'note')
  await open(
    {
      day: { ...day, on: { ...day.on, SKIP: { target: 'note', cond: 'hasContextSet' } } },
      note: question('note', [choice('No note')], 'save'),
      save: question('booked', [], 'day', { actionType: 'reservationConfirmation' }),
    },
    {},
    { chat_answers: { day: { value: 'Monday' }, booked: { value: { reservationid: 9 } } } },
  )
  await expect.element(button('No note')).toBeVisible()
  await expect.element(page.getByText('Monday')).toBeVisible()
  expect(button('Edit').elements()).toEqual([])
})

test.each([false, 0, ''])('%j is asked for again when the chat is reopened', async (value) => {
  const car = question('car', [choice('No', value)], 'end')
  await open(
    {
      car: { ...car, on: { ...car.on, SKIP: { target: 'end', cond: 'hasContextSet' } } },
      end: text('Bye'),
    },
    {},
    { chat_answers: { car: { value } } },
  )
  await button('No').click()
  await expect.element(page.getByText('Bye')).toBeVisible()
  await expect.element(button('Edit')).toBeVisible()
})

test('a button that skips the answers of an earlier visit doesn’t book, a new answer does', async () => {
  const reservationsuggestion = {
    startdate: '2040-03-05T09:00:00.000Z',
    enddate: '2040-03-05T17:00:00.000Z',
  }
  const place = question('place', [choice('This one', { reservationsuggestion })], 'save')
  const confirmation = { widget: 'reservationConfirmation', baseContextProperty: 'place' }
  const saves = serve('Save6', 400)
  await open(
    {
      menu: { meta: { widget: 'options', options: [choice('Begin')] }, on: { NEXT: 'place' } },
      place: { ...place, on: { ...place.on, SKIP: { target: 'save', cond: 'hasContextSet' } } },
      save: question('booked', [confirmation], 'menu', { actionType: 'reservationConfirmation' }),
    },
    {},
    { chat_answers: { place: { dataType: 'text', value: { reservationsuggestion } } } },
  )
  await button('Begin').click()
  await expect.element(alerts).toHaveTextContent('No reservation has been found')
  expect(saves).toEqual([])
  await button('Edit').click()
  await button('This one').click()
  await expect.poll(() => saves).toHaveLength(1)
})

test('a rewind passes a greeting that ends by SKIP, but not a question with a kept answer', async () => {
  const day = question('day', [choice('Monday')], 'place', { preserveOnRewind: true })
  await open({
    hello: { ...text('Hello'), on: { SKIP: 'day' } },
    day: { ...day, on: { ...day.on, SKIP: { target: 'place', cond: 'hasContextSet' } } },
    place: question('place', [{ widget: 'rewind', textString: 'Again', target: 'hello' }], 'day'),
  })
  await button('Monday').click()
  await button('Again').click()
  await button('Monday').click()
  await button('Edit').click()
  await expect.element(button('Monday')).toBeVisible()
})

test('a question that returns after a failure says why, and all of the failure is kept', async () => {
  const errorProperty = 'fault'
  const code = `fns.runtime.execFail({ message: 'We are closed then', reason: 12 })`
  const { written } = await open({
    day: question('day', [choice('Sunday')], 'code', { errorProperty, preserveOnRewind: true }),
    code: {
      meta: { widget: 'codeExecutor', code, errorProperty },
      on: { FAIL: { target: 'day', actions: ['setError', 'syncContext'] } },
    },
  })
  await button('Sunday').click()
  await expect
    .poll(() => written()?.chat_answers.fault)
    .toEqual({ dataType: 'error', value: { message: 'We are closed then', reason: 12 } })
  await expect.element(button('Sunday')).toBeVisible()
  await expect.element(alerts).toHaveTextContent('We are closed then')
})

test('an option that fails says so once, a computed value not at all', async () => {
  const failing = (widget: string) => ({
    widget,
    code: `fns.runtime.execFail({ message: '${widget} failed' })`,
  })
  const failable = (name: string, options: ChatOption[], target: string) => {
    const { meta, on } = question(name, options, target, { errorProperty: `${name}Error` })
    return { meta, on: { ...on, FAIL: { actions: ['setError', 'syncContext'] } } }
  }
  const { written } = await open({
    day: failable('day', [failing('computedValue'), choice('Monday')], 'place'),
    place: failable('place', [failing('dynamicOptions')], 'day'),
  })
  await expect.element(button('Monday')).toBeVisible()
  await expect.poll(() => document.querySelector('.chat-dots')).toBeNull()
  expect(alerts.elements()).toEqual([])
  await button('Monday').click()
  await expect.poll(() => written()?.chat_answers.placeError).toBeDefined()
  expect(written()?.chat_answers.dayError).toBeUndefined()
  await expect.element(alerts).toHaveTextContent('dynamicOptions failed')
  await expect.element(button('Try again')).toBeVisible()
})

test('a step that has passed keeps its ways elsewhere until other options come, and no longer', async () => {
  const leave = { widget: 'eventSender', textString: 'Leave', event: 'CLOSE_CHAT' }
  await open({
    menu: { meta: { widget: 'options', options: [choice('Begin'), leave] }, on: { NEXT: 'hello' } },
    hello: { ...text('Hello'), entry: 'sendNext', on: { NEXT: 'day' } },
    day: question('day', [choice('Monday')], 'end'),
    end: text('Bye'),
  })
  await button('Begin').click()
  await expect.element(page.getByText('Hello')).toBeVisible()
  expect([button('Begin').elements().length, button('Leave').elements().length]).toEqual([0, 1])
  await button('Monday').click()
  await expect.element(page.getByText('Bye')).toBeVisible()
  await expect.element(button('Leave')).not.toBeInTheDocument()
})

test('buttons run their own step’s code again, ask for a match, and load the chat anew', async () => {
  serveMatch()
  const reads = serve('webapi/offers', [choice('Monday')], [choice('Tuesday')])
  const code = `fns.runtime.exec(await fns.network.request('/webapi/offers', { method: 'POST' }))`
  const sender = (event: string) => ({ widget: 'eventSender', textString: event, event })
  const options = [
    { widget: 'dynamicOptions', code },
    { widget: 'rewind', textString: 'Refresh', target: 'day' },
    sender('FETCH_SUGGESTIONS'),
    sender('RESTART'),
  ]
  const { contextReads } = await open({ day: question('day', options, 'end'), end: {} }, matching)
  await expect.element(button('Monday')).toBeVisible()
  await button('FETCH_SUGGESTIONS').click()
  await expect.element(match).toBeVisible()

  await button('Refresh').click()
  await expect.element(button('Tuesday')).toBeVisible()

  await button('RESTART').click()
  await expect.poll(() => reads.length).toBe(3)
  expect(contextReads).toHaveLength(2)
})

test('a date without a time is that day also west of Greenwich, in the log and for people', async () => {
  const moveTo = async (timezoneId: string) => {
    await cdp().send('Emulation.setTimezoneOverride', { timezoneId })
  }
  await moveTo('America/New_York')
  // An empty name ends the override.
  onTestFinished(() => moveTo(''))
  const statuses = serve('getcontactstatus', [])
  const who = { userids: [2], collabgroups: [] }
  await open({
    day: question('dateRange', [choice('Then', '2027-01-05')], 'who', { dataType: 'date' }),
    who: question('who', [choice('A colleague', who)], 'end', { dataType: 'contactsAndGroups' }),
    end: text('Bye'),
  })
  await button('Then').click()
  await button('A colleague').click()
  await expect.element(page.getByRole('log')).toHaveTextContent('Jan 5')
  await expect
    .poll(() => statuses.at(-1)?.body)
    .toMatchObject({ datefrom: '2027-01-05T00:00:00.000Z' })
})
