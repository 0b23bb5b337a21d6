import { expect, test } from 'vitest'
import { getCookie } from './getCookie'

test('reads a cookie by its whole name', () => {
  document.cookie = 'session=a%20b; path=/'
  document.cookie = 'broken=100%; path=/'
  expect(getCookie('session')).toBe('a b')
  expect(getCookie('broken')).toBe('100%')
  expect(getCookie('sess')).toBe('')
  for (const name of ['session', 'broken']) document.cookie = `${name}=; path=/; max-age=0`
})
