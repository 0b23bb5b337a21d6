import { expect, test } from 'vitest'
import { chooseServer } from './chooseServer'

const servers = ['https://eu.example.com', 'http://127.0.0.1:8080']

test.each([
  ['acme', 'acme', 'https://eu.example.com'],
  ['acme.example.com', 'acme.example.com', 'https://acme.example.com'],
  [
    'HTTP://Acme.Example.com:8443/login?a=1#b',
    'acme.example.com:8443',
    'https://acme.example.com:8443',
  ],
  ['https://acme.example.com/', 'acme.example.com', 'https://acme.example.com'],
  ['http://127.0.0.1:8080', '127.0.0.1:8080', 'http://127.0.0.1:8080'],
])('%s', (entry, stored, address) => {
  expect(chooseServer(entry, servers)).toEqual({ stored, address })
  expect(chooseServer(stored, servers)).toEqual({ stored, address })
})

test('what is no address is refused', () => {
  expect(() => chooseServer('no such.server', servers)).toThrow(TypeError)
})
