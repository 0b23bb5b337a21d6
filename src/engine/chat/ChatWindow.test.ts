import { expect, test } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import type { StoredChat } from '@/core/records/chat'
import { expectAccessible, serve } from '@/core/testing'
import { pause } from '@/core/waits'
import { openChat } from './openChat'

const button = (name: string) => page.getByRole('button', { name, exact: true })

test('answers are given by a press, written down, changed and judged by stars', async () => {
  const shown = await openChat()
  await button('Something is missing').click()
  await expect.element(page.getByRole('log')).toHaveTextContent('Something is missing')
  await button('An hour').click()
  await expect.element(page.getByRole('log')).toHaveTextContent('60')
  await button('No particular place').click()
  const text = page.getByRole('textbox', { name: 'In your own words' })
  await text.fill('No milk')
  await button('Confirm').click()
  await button('3 stars').click()
  await expect.element(page.getByRole('log')).toHaveTextContent('Thank you')

  // Rewinding to a preserved text prefills the field.
  await page.getByRole('button', { name: 'Edit' }).last().click()
  await expect.element(text).toHaveValue('No milk')
  await expect.element(page.getByRole('img', { name: '3 stars' })).not.toBeInTheDocument()
  await expectAccessible(shown)
})

async function openThreeQuestions() {
  const asks = (textString: string, target: string) => ({
    meta: {
      widget: 'options',
      actionType: 'userInput',
      contextProperty: target,
      dataType: 'text',
      options: [{ widget: 'staticValue', textString, value: textString }],
    },
    on: { NEXT: { target, actions: 'setContext' } },
  })
  const states = { a: asks('One', 'b'), b: asks('Two', 'c'), c: asks('Three', 'd'), d: {} }
  const statechart = JSON.stringify({ initial: 'a', states })
  serve('definition/feedback', { chatid: 'feedback', instanceid: '1', statechart })
  serve('context/1', { chat_answers: {} })
  await openChat()
}

test('a double tap answers one question, and the keyboard needn’t wait for the next', async () => {
  await openThreeQuestions()
  await button('One').dblClick({ delay: 80 })
  await expect.element(button('Two')).toBeVisible()
  await expect.element(page.getByRole('log')).not.toHaveTextContent('Two')

  await button('Two').click()
  await expect.element(button('Three')).toBeVisible()
  button('Three').element().focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('log')).toHaveTextContent('Three')
})

test('Enter answers one question, though it is pressed twice or held', async () => {
  await openThreeQuestions()
  await expect.element(button('One')).toBeVisible()
  button('One').element().focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(button('Two')).toHaveFocus()
  // `userEvent` would release the key first.
  const heldEnter = { key: 'Enter', text: '\r', autoRepeat: true }
  await cdp().send('Input.dispatchKeyEvent', { type: 'keyDown', ...heldEnter })
  await expect.element(page.getByRole('log')).not.toHaveTextContent('Two')

  // Timed in the page: a second press would go to whatever has the focus by then.
  const two = button('Two').element()
  const focusedSoonAfter = new Promise((resolve) =>
    two.addEventListener('click', () => resolve(pause(300).then(() => document.activeElement))),
  )
  await userEvent.keyboard('{Enter}')
  expect(await focusedSoonAfter).not.toBeInstanceOf(HTMLButtonElement)
  await expect.element(button('Three')).toHaveFocus()
})

test('a chat that can’t be read says so, and is tried again', async () => {
  const reads = serve('definition/feedback', 503)
  await openChat()
  await expect.element(page.getByText('The chat couldn’t be loaded')).toBeVisible()
  reads.length = 0
  await button('Try again').click()
  await expect.poll(() => reads.length).toBe(1)
  await button('Close').last().click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await expect.element(page.getByText('Agenda')).toBeVisible()
})

test('a chart that leads nowhere is told as a chat that can’t be loaded', async () => {
  const statechart = JSON.stringify({ initial: 'a', states: { a: { on: { NEXT: 'nowhere' } } } })
  serve('definition/feedback', { chatid: 'feedback', instanceid: '1', statechart })
  serve('context/1', { chat_answers: {} })
  await openChat()
  await expect.element(page.getByText('Your administrators can mend it.')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('a match says when it is, and leaves the question as it is when its answers don’t come', async () => {
  serve('chatsuggestioncontext', null)
  await openChat('find-a-desk')
  await button('Tomorrow').click()
  const match = page.getByRole('button', { name: /Match found.*09:00 – 17:00/ })
  // No initials before it: those of a desk would read as a date.
  await expect.element(match).toHaveTextContent(/^Match found/)
  await match.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('This place couldn’t be taken up')
  await expect.element(button('Anyone')).toBeVisible()
})

test('whoever comes back to a chat finds what was answered elsewhere', async () => {
  await openChat()
  const written = serve('updatecontext', undefined)
  await button('Something is missing').click()
  await expect.element(button('An hour')).toBeVisible()
  await expect.poll(() => written.length).toBe(1)

  const stored = written[0]?.body as StoredChat
  const { duration } = stored.chat_answers
  const elsewhere = { ...stored.chat_answers, duration: { ...duration, value: 15 } }
  const reads = serve(`context/${stored.instanceid}`, stored, {
    ...stored,
    chat_answers: elsewhere,
  })
  const comeBack = () => window.dispatchEvent(new Event('focus'))
  comeBack()
  await expect.poll(() => reads.length).toBe(1)
  await expect.element(button('An hour')).toBeVisible()
  comeBack()
  await expect.element(button('No particular place')).toBeVisible()
  await expect
    .poll(() => written.at(-1)?.body)
    .toMatchObject({ chat_answers: { duration: { value: 15 } } })
})
