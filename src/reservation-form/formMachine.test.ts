import { expect, test, vi } from 'vitest'
import { createActor, fromPromise, waitFor } from 'xstate'
import { formMachine, type Checked } from './formMachine'

function begin() {
  const checks: ((checked: Partial<Checked>) => void)[] = []
  const judge = vi.fn(async (_isSave: boolean) => true)
  const save = vi.fn(async () => ({ id: '7' }))
  const leave = vi.fn(async () => {})
  let isJudged = false
  const form = createActor(
    formMachine.provide({
      actors: {
        prepare: fromPromise(async () => {}),
        check: fromPromise(
          () =>
            new Promise<Checked>((resolve) => {
              checks.push((checked) => resolve({ conflicts: [], locationInfos: [], ...checked }))
            }),
        ),
        judge: fromPromise(({ input }) => {
          isJudged = true
          return judge(input.isSave)
        }),
        reread: fromPromise(async () => false),
        save: fromPromise(save),
        leave: fromPromise(leave),
      },
      guards: { isUnjudged: () => !isJudged, isStale: () => false },
    }),
    { input: { locationInfos: [] } },
  ).start()
  const reaches = (state: 'checking' | 'ready' | 'failed') =>
    waitFor(form, (next) => next.matches(state), { timeout: 1000 })
  /** Resolves the latest conflict check. */
  async function pass(checked: Partial<Checked> = {}) {
    await reaches('checking')
    checks.at(-1)?.(checked)
    return reaches('ready')
  }
  return { form, checks, judge, save, leave, reaches, pass }
}

const conflict = { locationID: 1 }

test('the newest edit counts, not the last answer', async () => {
  const { form, checks, pass, judge } = begin()
  await pass()
  expect(judge).toHaveBeenCalledExactlyOnceWith(false)
  form.send({ type: 'EDITED' })
  form.send({ type: 'EDITED' })
  const [, former] = checks
  await pass()
  former?.({ conflicts: [conflict] })
  await Promise.resolve()
  expect(form.getSnapshot().context.conflicts).toEqual([])
})

test('what the rules refuse is not saved', async () => {
  const { form, judge, save, pass, reaches } = begin()
  await pass()
  judge.mockResolvedValueOnce(false)
  form.send({ type: 'SUBMIT' })
  await reaches('ready')
  expect(judge).toHaveBeenLastCalledWith(true)
  expect(save).not.toHaveBeenCalled()
})

test('a failed save is tried again, or shows who has the place now', async () => {
  const { form, save, leave, pass, reaches } = begin()
  await pass()
  save.mockRejectedValue({ message: 'Taken' })
  form.send({ type: 'SUBMIT' })
  await reaches('failed')
  form.send({ type: 'CANCEL' })
  const { context } = await pass({ conflicts: [conflict] })
  expect(context).toMatchObject({ conflicts: [conflict], failure: undefined })

  form.send({ type: 'SUBMIT' })
  await reaches('failed')
  save.mockResolvedValueOnce({ id: '8' })
  leave.mockRejectedValueOnce(new Error('The page did not open'))
  form.send({ type: 'RETRY' })
  await reaches('ready')
  // It counts as saved although the navigation failed.
  expect(form.getSnapshot().context).toMatchObject({ saved: { id: '8' }, failure: undefined })
})
