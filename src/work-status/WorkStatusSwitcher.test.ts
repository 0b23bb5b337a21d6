/*
 * Tests the work status switcher in a real browser against served answers, from opening the list
 * to the request that is sent. Each test first serves the day records and mounts the switcher,
 * then serves the answers to the check and to the update. The lists that `serve` returns show
 * which requests were made and with what body. Some tests hold an answer back, so that the
 * selected day can change while a request is running.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, reactive } from 'vue'
import { USER_STATUS, type UserStatus } from '@/core/codes'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { toServerIsoString } from '@/core/dates/dates'
import { expectAccessible, serve, show } from '@/core/testing'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { useToastStore } from '@/ui/toasts/toastStore'
import WorkStatusSwitcher from './WorkStatusSwitcher.vue'

const { IN_OFFICE, AT_HOME, NOT_WORKING } = USER_STATUS
const today = startOfDay(new Date())

/**
 * A day record as `getuserstatus` and `updateuserstatus` answer it. `explicit` tells a status that
 * was set from one that is merely implied.
 */
function day(status: UserStatus[], explicit = false, date = today) {
  return { date: toServerIsoString(date), status, explicit, buildingid: null }
}

/**
 * Serves the records before mounting, so that they are there when the switcher asks for them. The
 * props are reactive and read in the render function, so a test can later assign another
 * `selectedDate` to the mounted switcher.
 */
async function showSwitcher(...days: ReturnType<typeof day>[]) {
  serve('getuserstatus', days)
  const props = reactive({ selectedDate: today, onStatusChange: vi.fn() })
  const shown = await show(() => [h(WorkStatusSwitcher, props), h(ModalRoot)])
  const button = shown.getByRole('combobox')
  return { props, button, shown }
}

const option = (name: string) => page.getByRole('option', { name })

test('whoever leaves the office says what becomes of the day, and the answers go along', async () => {
  const { button, props } = await showSwitcher(day([IN_OFFICE, AT_HOME]))
  // Only these two flags are set, so the questions about invitations and the desk appear and "Free
  // up" doesn't.
  serve('statuschangeoptions', { attendingreservations: true, deskreservationsexist: true })
  const updates = serve('updateuserstatus', [day([AT_HOME], true)])

  await button.click()
  await expect.element(option('At home')).toBeVisible()
  await expectAccessible(page.getByRole('dialog'))
  await option('At home').click()
  const question = (name: string) => page.getByRole('checkbox', { name })
  await expect.element(question('Decline invitations')).toBeChecked()
  await expect.element(question('Release my desk')).toBeChecked()
  await expect.element(question('Free up')).not.toBeInTheDocument()
  await expect.element(question('Join all')).not.toBeChecked()

  await question('Join all').click()
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await expect.element(button).toHaveTextContent('At home')
  expect(updates).toHaveLength(1)
  // The body holds all four answers, also the one that wasn't asked: `releasepermanentlocations`
  // goes along as false.
  expect(updates[0]?.body).toMatchObject({
    date: toServerIsoString(today),
    status: AT_HOME,
    releasepermanentlocations: false,
    respondasremote: true,
    declineinvitations: true,
    releasedesks: true,
  })
  expect(props.onStatusChange).toHaveBeenCalledOnce()
})

// None of these leaves the office: the first two pick it, and the third starts from a day without
// it. So the machine goes straight to the update.
test.for([
  { name: 'an implied status is confirmed', status: [IN_OFFICE], pick: 'In the office' },
  { name: 'of several, the office is chosen', status: [IN_OFFICE, AT_HOME], pick: 'In the office' },
  { name: 'a day off is over', status: [NOT_WORKING], pick: 'At home' },
])('nothing is asked when $name', async ({ status, pick }) => {
  const { button, props } = await showSwitcher(day(status))
  const questions = serve('statuschangeoptions', {})
  const updates = serve('updateuserstatus', [day([IN_OFFICE], true)])
  await button.click()
  await option(pick).click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // Checked after the dialog has closed, when a question would already have been requested.
  expect(questions).toEqual([])
  expect(updates[0]?.body).not.toHaveProperty('releasedesks')
  // The callback is tied to answered questions, so a change without any doesn't call it.
  expect(props.onStatusChange).not.toHaveBeenCalled()
})

test('what was refused stays open and is tried again, and nothing was changed until then', async () => {
  const { button } = await showSwitcher(day([IN_OFFICE], true))
  // The answers are used in turn: null makes the first check fail, and the second check has
  // something to ask.
  const questions = serve('statuschangeoptions', null, { hostingreservations: true })
  const updates = serve('updateuserstatus', 409, [day([NOT_WORKING], true)])
  await button.click()
  // An explicit status can't be picked again, unlike the implied one in the test above.
  await expect.element(option('In the office')).toHaveAttribute('aria-disabled', 'true')

  await option('Not working').click()
  const retry = page.getByRole('alert').getByRole('button', { name: 'Try again' })
  await retry.click()
  expect(questions).toHaveLength(2)
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('couldn’t be changed')
  await expect.element(button).toHaveTextContent('In the office')

  await retry.click()
  await expect.element(button).toHaveTextContent('Not working')
  // The second retry repeats only the update. The check isn't made again, and the body is the same
  // because the change and its answers were kept.
  expect(questions).toHaveLength(2)
  expect(updates.map(({ body }) => body)).toEqual([updates[0]?.body, updates[0]?.body])
})

test('a change belongs to its day, and tells of its failure when another one is shown', async () => {
  const tomorrow = addDays(today, 1)
  const { button, props } = await showSwitcher(
    day([AT_HOME], true),
    day([IN_OFFICE], true, tomorrow),
  )
  // Becomes the promise's `resolve` once the request is being handled. The poll below waits for
  // the request, since calling `answer` too early would do nothing and leave it pending.
  let answer = () => {}
  const updates = serve('updateuserstatus', async () => {
    await new Promise<void>((resolve) => (answer = resolve))
    return 409
  })
  await button.click()
  await option('Not working').click()
  await expect.poll(() => updates.length).toBe(1)

  props.selectedDate = tomorrow
  // Lets the switcher take in the new day before the refusal arrives.
  await nextTick()
  answer()
  await expect.poll(() => useToastStore().activeMessage?.message).toContain('couldn’t be changed')
  // This is tomorrow's own status; the failed change of today doesn't touch it.
  await expect.element(button).toHaveTextContent('In the office')
  expect(updates[0]?.body).toMatchObject({ date: toServerIsoString(today) })

  props.selectedDate = addDays(today, -1)
  await expect.element(button).toBeDisabled()
})

// With `{}` there is nothing to ask, so today's change is still sent. With a desk to release, the
// question can't be put while another day is shown, so nothing is sent and a toast says so.
test.for([
  { name: 'is finished without a question', questions: {}, count: 1 },
  { name: 'says that it wasn’t made', questions: { deskreservationsexist: true }, count: 0 },
])('a change that begins with a look at the day $name', async ({ questions, count }) => {
  const tomorrow = addDays(today, 1)
  const { button, props } = await showSwitcher(
    day([IN_OFFICE], true),
    day([IN_OFFICE], true, tomorrow),
  )
  let answer = () => {}
  const checks = serve('statuschangeoptions', async () => {
    await new Promise<void>((resolve) => (answer = resolve))
    return questions
  })
  const updates = serve('updateuserstatus', [day([AT_HOME], true)])
  await button.click()
  await option('At home').click()
  await expect.poll(() => checks.length).toBe(1)
  props.selectedDate = tomorrow
  await nextTick()
  answer()
  // Polling for zero updates would pass at once, so that case waits for the toast instead.
  if (count) await expect.poll(() => updates.length).toBe(count)
  else
    await expect.poll(() => useToastStore().activeMessage?.message).toContain('couldn’t be changed')
  // Matching against an empty array also requires that no update was sent.
  expect(updates.map(({ body }) => body)).toMatchObject(
    count ? [{ date: toServerIsoString(today), status: AT_HOME }] : [],
  )
})
