import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { expectAccessible, show } from '@/core/testing'
import CodeScanner from './CodeScanner.vue'

/** Fakes `getUserMedia`: each call uses the next answer, or a working stream if none is left. */
function lendCamera(...answers: (() => Promise<MediaStream>)[]) {
  const ask = vi.fn(() => (answers.shift() ?? film)())
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(ask)
  return ask
}

async function film() {
  const canvas = document.createElement('canvas')
  canvas.getContext('2d')?.fillRect(0, 0, 9, 9)
  return canvas.captureStream()
}

const quiet = { isOurs: () => true, follow: async () => true, isPaused: false }

test('a camera that is allowed only after the page was left is let go', async () => {
  const stream = await film()
  let allow = (_stream: MediaStream) => {}
  const ask = lendCamera(() => new Promise((resolve) => (allow = resolve)))
  const isShown = ref(true)
  await show({ render: () => isShown.value && h(CodeScanner, quiet) })
  await expect.poll(() => ask.mock.calls.length).toBe(1)
  isShown.value = false
  await expect.poll(() => document.querySelector('.code-scanner')).toBeNull()
  allow(stream)
  await expect.poll(() => stream.getTracks()[0]?.readyState).toBe('ended')
})

test('who has refused the camera reads what it is for, and can try again', async () => {
  const ask = lendCamera(() => Promise.reject(new DOMException('', 'NotAllowedError')))
  const scanner = await show(CodeScanner, quiet)
  await expect.element(scanner.getByRole('alert')).toBeVisible()
  await expectAccessible(scanner)
  await scanner.getByRole('button').click()
  await expect.poll(() => scanner.element().querySelector('video')?.srcObject).toBeTruthy()
  expect(ask).toHaveBeenCalledTimes(2)
})

test('a camera that WebKit doesn’t find is not blamed on the server', async () => {
  lendCamera(() => Promise.reject({ name: 'OverconstrainedError', message: 'Invalid constraint' }))
  const scanner = await show(CodeScanner, quiet)
  await expect.element(scanner.getByRole('alert')).toHaveTextContent('this device has none')
})

test('where videos play only after a touch, a button starts the camera', async () => {
  lendCamera()
  const refusal = new DOMException('', 'NotAllowedError')
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockRejectedValueOnce(refusal)
  const scanner = await show(CodeScanner, quiet)
  await scanner.getByRole('button').click()
  await expect.element(scanner.getByRole('button')).not.toBeInTheDocument()
  expect(scanner.element().querySelector('video')?.paused).toBe(false)
})
