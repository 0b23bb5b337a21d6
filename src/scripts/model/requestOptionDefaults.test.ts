import { expect, test } from 'vitest'
import { APP_VERSION } from '@/core/server/transport'
import { requestOptionDefaults } from './requestOptionDefaults'

test('a script can add headers, but not claim another version', () => {
  const { headers, body } = requestOptionDefaults(null, { 'fennoro-version': '1', own: 'x' })
  expect(headers).toMatchObject({ 'fennoro-version': APP_VERSION, own: 'x' })
  expect(body).toBe('null')
})
