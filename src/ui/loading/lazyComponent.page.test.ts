/*
 * Checks what a lazily loaded component shows while its code fails to load, and how the user gets
 * on from there. Each test sets how many loads fail, then moves the fake clock past the automatic
 * retries. Three failures in a row use up one round of tries and bring up the notice, while two
 * are overcome unseen.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { host, provideHost } from '@/core/host'
import { serve, show } from '@/core/testing'
import { lazyComponent } from './lazyComponent'

const Panel = { render: () => 'The panel' }
const failure = new TypeError('Failed to fetch')

/**
 * The first `times` calls reject and later ones give the panel. The clock is faked here too, so
 * call this before showing the component.
 */
function failing(times: number) {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
  const load = vi.fn(async () => Panel)
  for (let left = times; left; left--) load.mockRejectedValueOnce(failure)
  return load
}

const press = (name: string) => page.getByRole('button', { name }).click()

test('a connection that drops for a moment is waited out', async () => {
  const shown = await show(lazyComponent(failing(2)))
  await vi.advanceTimersByTimeAsync(5000)
  await expect.element(shown).toHaveTextContent('The panel')
  expect(page.getByRole('alert').elements()).toEqual([])
})

test('what doesn’t come says so, and comes with another try', async () => {
  const shown = await show(lazyComponent(failing(3)))
  await vi.advanceTimersByTimeAsync(5000)
  await expect.element(page.getByRole('alert')).toHaveTextContent('didn’t load')
  await press('Try again')
  await expect.element(shown).toHaveTextContent('The panel')
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
})

test('a part waits for what it may need, and one press tries all again', async () => {
  const parts = [lazyComponent(failing(0)), lazyComponent(failing(0))]
  const ready = vi.fn(async () => {})
  // Six failures are three tries for each of the two parts. Their code loads at once, and it is
  // `ready` that holds them back.
  for (let tries = 6; tries; tries--) ready.mockRejectedValueOnce(failure)
  const app = { ...host().app(), ready }
  provideHost({ app: () => app })
  const shown = await show({ render: () => parts.map((part) => h(part)) })
  await vi.advanceTimersByTimeAsync(5000)
  await expect.element(page.getByRole('alert').first()).toBeVisible()
  expect(shown.element().textContent).not.toContain('The panel')
  // The failed loads share one set of retry callbacks, so pressing a single button brings back
  // both panels.
  await page.getByRole('button', { name: 'Try again' }).last().click()
  await expect.element(shown).toHaveTextContent('The panelThe panel')
})

test('what somebody has opened shows that it is loading, and can be given up', async () => {
  const load = failing(3)
  const close = vi.fn()
  await show(lazyComponent(load, close))
  // The spinner appears after a delay of 1000 ms, so 1500 ms is enough to see it, with the load
  // still unsettled.
  await vi.advanceTimersByTimeAsync(1500)
  await expect.element(page.getByRole('status')).toHaveTextContent('Loading')
  await vi.advanceTimersByTimeAsync(5000)
  await press('Cancel')
  // Three failed tries, and a fourth that giving up sets off.
  expect(close).toHaveBeenCalledOnce()
  // Cancelling starts another load, for the next time it is opened.
  expect(load).toHaveBeenCalledTimes(4)
})

test('when only a reload can help, that is offered', async () => {
  serve(location.pathname, '')
  // Six failures make two rounds. The first notice offers just another try; a reload is considered
  // from the second round on.
  await show(lazyComponent(failing(6)))
  await vi.advanceTimersByTimeAsync(5000)
  await press('Try again')
  await vi.advanceTimersByTimeAsync(5000)
  await expect.element(page.getByRole('button', { name: 'Reload page' })).toBeVisible()
})
