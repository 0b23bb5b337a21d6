import { expect, test, vi } from 'vitest'
import { htmlToElement } from './htmlToElement'

test('parses HTML without running anything in it', async () => {
  const ran = vi.fn()
  vi.stubGlobal('ran', ran)
  const element = htmlToElement('<p>Hi <b>you</b></p><img src="data:," onerror="ran()">')
  expect(element.querySelector('b')?.textContent).toBe('you')
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(ran).not.toHaveBeenCalled()
})
