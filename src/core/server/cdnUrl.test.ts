import { expect, test, vi } from 'vitest'
import { getCdnUrl } from './cdnUrl'

const path = 'webapi/reporting/getdata/locations'

test.each([
  ['no entry', 'https://a.b.example', undefined, path],
  ['an entry that is off', 'https://a.b.example', false, path],
  ['the usual host', 'https://a.b.example', true, `https://a.cdn.b.example/${path}`],
  ['a server without one', 'https://self.b.example', true, `https://self.b.example/${path}`],
  ['a host of its own', 'https://a.b.example', 'https://c.example', `https://c.example/${path}`],
])('%s', (_name, base, entry, address) => {
  expect(getCdnUrl(path, base, entry === undefined ? {} : { [`/${path}`]: entry })).toBe(address)
})

test('an address that makes no sense leaves the server itself', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const hosts = { [`/${path}`]: 'https://' }
  expect(getCdnUrl(path, 'https://a.b.example', hosts)).toBe(`https://a.b.example/${path}`)
  expect(warn).toHaveBeenCalledWith('Invalid setting for FF-use-cdn: https://')
  warn.mockRestore()
})
