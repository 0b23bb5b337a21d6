/*
 * Checks how RuleRunner judges a reservation by scripts, and when it reports success or failure. A
 * test first serves the rules and then calls run, which mounts the runner beside ModalRoot, where
 * its dialogs appear, and collects the events in told. A script answers through exec: no argument
 * or false lets the action pass, while true, a text or an object with a message opens a dialog.
 * Replacing or clearing current makes the answers of former runs void.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, reactive, shallowRef } from 'vue'
import { RULE_TYPES, type RuleType } from '@/core/codes'
import type { Rule } from '@/core/records/administratorScript'
import {
  toTrackedReservation,
  type ReservationRecord,
} from '@/core/records/reservations/reservation'
import { serve, serveDemo, show } from '@/core/testing'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import RuleRunner from './RuleRunner.vue'

const path = 'GetEnabledRules'
const { SAVE, INLINE, DELETE, CHECKIN } = RULE_TYPES

function makeRule(code: string, more: Partial<Rule> = {}): Rule {
  return { id: 1, name: 'House rule', code, ruletype: INLINE, message: 'Not today', ...more }
}

/**
 * Lasts from 9 to 10 on 6 May 2026, since months count from 0. The given fields come last and
 * override these defaults.
 */
function makeReservation(subject = 'Review', fields: Partial<ReservationRecord> = {}) {
  const startdate = new Date(2026, 4, 6, 9)
  return toTrackedReservation({ startdate, enddate: new Date(2026, 4, 6, 10), subject, ...fields })
}

const inline = [INLINE]

/** Renders a runner with a replaceable reservation, and records its events in `told`. */
async function run(props: object = {}, reservation = makeReservation()) {
  const told: string[] = []
  const current = shallowRef<ReturnType<typeof makeReservation> | undefined>(reservation)
  // Reads current while rendering, so a new value hands the runner another reservation and
  // undefined removes the runner. The props come last and can replace the defaults, such as
  // ruleTypes.
  const runner = () =>
    current.value &&
    h(RuleRunner, {
      ruleTypes: inline,
      reservation: current.value,
      onSuccess: () => told.push('success'),
      onFailure: () => told.push('failure'),
      ...props,
    })
  await show({ render: () => [h(ModalRoot), runner()] })
  return { told, current, reservation }
}

const button = (name: string) => page.getByRole('button', { name })

// The rules share one reservation: the second would stop the action with exec(true) if it did not
// see the subject that the first one set. The third would stop it too, but its type is SAVE and
// the runner is asked for INLINE.
test('without a rule against it the action goes on, with what the rules changed', async () => {
  serve(path, [
    makeRule(`reservation.set('subject', 'Changed'); exec()`),
    makeRule(`exec(reservation.get('subject') !== 'Changed')`),
    makeRule('exec(true)', { ruletype: SAVE }),
  ])
  const { told, reservation } = await run()
  await vi.waitFor(() => expect(told).toEqual(['success']))
  expect(reservation.subject).toBe('Changed')
})

// The later exec(false), which alone would let the action pass, does not undo the text given
// before it. Failure is told once the dialog is confirmed, not when it opens.
test('a rule stops the action and says why', async () => {
  serve(path, [makeRule(`exec('Too early'); exec(false)`)])
  const { told } = await run()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Too early')
  expect(told).toEqual([])
  await button('Confirm').click()
  expect(told).toEqual(['failure'])
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('what a request of a script failed with is told in words', async () => {
  serve(path, [makeRule(`exec({ type: 'X', message: 'The calendar is closed' })`)])
  await run()
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/^The calendar is closed/)
})

// For an optional rule Confirm means going on, whereas for the rule in 'Too early' it meant
// failure. Success is still not told, because the second rule then stops the action.
test('a person may go on in spite of an optional rule, but meets the next one', async () => {
  serve(path, [makeRule('exec(true)', { optional: true }), makeRule('exec("Never")')])
  const { told } = await run()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Not today')
  await expect.element(button('Cancel')).toBeVisible()
  await button('Confirm').click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Never')
  expect(told).toEqual([])
})

// The first script fails when it is compiled, the second when it runs, before it reaches exec.
// Although the rule is optional, Confirm ends in failure here.
test.each([
  ['a syntax error', 'exec('],
  ['an exception', 'nothing.at.all; exec()'],
])('a script with %s lets nobody through', async (_, code) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  serve(path, [makeRule(code, { optional: true })])
  const { told } = await run()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('“House rule” has an error')
  await button('Confirm').click()
  expect(told).toEqual(['failure'])
})

test('rules that could not be read are asked for again', async () => {
  // The first request fails with 503 and the second gets an empty list, which counts as success.
  serve(path, 503, [])
  const { told } = await run()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('couldn’t be loaded')
  expect(told).toEqual([])
  await button('Try again').click()
  await vi.waitFor(() => expect(told).toEqual(['success']))
})

test('the newest reservation is judged, whatever the run for a former one still says', async () => {
  const late: Record<string, (outcome?: unknown) => void> = {}
  // Stores each run's exec under its subject instead of calling it, so that the test decides when
  // and in which order the scripts answer.
  vi.stubGlobal('keep', (subject: string, exec: () => void) => (late[subject] = exec))
  serve(path, [makeRule(`keep(reservation.get('subject'), exec)`)])
  // Its attendee has to be loaded first, which delays this run.
  const first = makeReservation('first', { attendees: [{ userid: 7 }] })
  const { told, current } = await run({}, first)
  current.value = makeReservation('second')
  await vi.waitFor(() => expect(late).toHaveProperty('second'))
  current.value = makeReservation('third')
  await vi.waitFor(() => expect(late).toHaveProperty('third'))
  expect(late).not.toHaveProperty('first')

  // The second run answers after the third reservation has taken its place, so nothing may be
  // told. The tick gives a wrong event time to show up.
  late.second?.()
  await nextTick()
  expect(told).toEqual([])
  late.third?.()
  await vi.waitFor(() => expect(told).toEqual(['success']))

  current.value = makeReservation('fourth')
  await vi.waitFor(() => expect(late).toHaveProperty('fourth'))
  // This unmounts the runner while its script is still pending; the late answer must not add a
  // second success.
  current.value = undefined
  await nextTick()
  late.fourth?.()
  await nextTick()
  expect(told).toEqual(['success'])
})

test('a script that keeps silent can be given up after half a minute', async () => {
  // Just these two functions are faked, so the test can skip the half minute while other timing
  // functions stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let answer = () => {}
  vi.stubGlobal('keep', (exec: () => void) => (answer = exec))
  // The empty second script never calls exec, so it runs into the time limit as well.
  serve(path, [makeRule('keep(exec)'), makeRule('')])
  const { told } = await run()
  await expect.element(page.getByRole('status')).toHaveTextContent('Loading')
  vi.advanceTimersByTime(30_000)
  await expect.element(page.getByRole('dialog')).toHaveTextContent('longer than usual')
  // The first script answers after all; the next rule gets its own 30 seconds.
  answer()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // After 29,000 ms the second rule still has 1000 ms left, so no dialog may be open; the next
  // step completes its 30,000.
  vi.advanceTimersByTime(29_000)
  await nextTick()
  expect(page.getByRole('dialog').query()).toBeNull()
  vi.advanceTimersByTime(1000)
  await button('Cancel').click()
  expect(told).toEqual(['failure'])
})

test('the rules of the demo organisation stop, ask and change', async () => {
  await serveDemo()
  // Reactive, because judge switches the rule type while the surrounding component stays mounted.
  const props = reactive({ ruleTypes: inline as RuleType[] })
  const { told, current } = await run(props)
  await signInToDemo()
  await useSettingsStore().initSettings()
  const places = await useLocationInfoStore().loadFastLocations()
  // Gives a list of numeric ids, which is empty if no place has that name.
  const named = (wanted: string) =>
    places.flatMap(({ id, name }) => (name === wanted ? Number(id) : []))

  async function judge(ruleType: RuleType, subject: string, fields: Partial<ReservationRecord>) {
    // Removing the runner first ends the former run and its dialog, which would otherwise satisfy
    // the wait below at once. The array is emptied in place because the event handlers keep
    // pushing to that same array.
    current.value = undefined
    await nextTick()
    told.length = 0
    props.ruleTypes = [ruleType]
    current.value = makeReservation(subject, fields)
    await vi.waitFor(() => expect(told.length || page.getByRole('dialog').query()).toBeTruthy())
    // An open dialog takes precedence, so a stopped action yields its message and a passed one
    // 'success'.
    return page.getByRole('dialog').query()?.textContent ?? told[0]
  }

  expect(await judge(INLINE, 'Interview', {})).toBe('success')
  expect(current.value).toMatchObject({ categories: [3], enddate: new Date(2026, 4, 6, 10) })
  const lighthouse = { locations: named('Lighthouse') }
  expect(await judge(SAVE, 'Review', lighthouse)).toBe('success')
  // 'Review' passed in the same place, so the place alone does not stop the action.
  expect(await judge(SAVE, 'Birthday party', lighthouse)).toContain('The Conference Hall is glad')
  expect(await judge(SAVE, 'Party', { locations: named('Compass') })).toBe('success')
  expect(await judge(SAVE, 'Rest', { locations: named('Wellbeing room') })).toBe('success')
  expect(await judge(DELETE, 'Tour', { categories: [2], deleted: true })).toContain('Guests from')
  expect(await judge(CHECKIN, 'Trip', { locations: named('Electric hatchback') })).toContain(
    'cable',
  )
})
