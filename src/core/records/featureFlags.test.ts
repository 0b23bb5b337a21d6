/*
 * Feeds single raw strings to `readFeatureFlags` and compares the parsed flag with the expected
 * value, for valid JSON, broken JSON and plain text. A second table covers flags that are missing
 * or empty, where just the two list defaults may remain.
 */
import { expect, test } from 'vitest'
import { readFeatureFlags } from './featureFlags'

// A maximum of 0 counts as no limit: `Number(0) || Infinity` gives Infinity, as does a prompt that
// is plain text.
test.each([
  ['FF-location-prompt', 'Choose a place', { en: 'Choose a place', 'max-selection': Infinity }],
  [
    'FF-location-prompt',
    '{"en":"Choose","de":"Wähle","max-selection":3}',
    { en: 'Choose', de: 'Wähle', 'max-selection': 3 },
  ],
  [
    'FF-location-prompt',
    '{"en":"Choose","max-selection":0}',
    { en: 'Choose', 'max-selection': Infinity },
  ],
  [
    'FF-privacy-notice',
    '{"en":"We store","url":"https://a.example"}',
    { en: 'We store', url: 'https://a.example' },
  ],
  ['FF-privacy-notice', '{"en":"We store"}', undefined],
  ['FF-privacy-notice', 'We store', undefined],
  ['FF-layer-in-worldview', '{"id":1}', [{ id: 1 }]],
  ['FF-layer-in-worldview', '[1,2]', [1, 2]],
  ['FF-layer-in-worldview', '[1,', []],
  ['FF-excluded-rules', '{"a":1}', { a: 1 }],
  ['FF-excluded-rules', 'none', []],
  ['FF-use-cdn', '{"/a":true,"/b":"https://b.example"}', { '/a': true, '/b': 'https://b.example' }],
  ['FF-use-cdn', '{"/a":', {}],
  ['FF-week-view', 'enabled', 'enabled'],
] as const)('%s: %s', (name, text, value) => {
  // The extra flag gets no parsing, so it must arrive unchanged even beside unparsable text such
  // as "[1,".
  const flags = readFeatureFlags({ [name]: text, 'FF-kestrune': 'enabled' })
  expect(flags[name]).toEqual(value)
  expect(flags['FF-kestrune']).toBe('enabled')
})

test.each<Record<string, string>>([{}, { 'FF-layer-in-worldview': '', 'FF-excluded-rules': '' }])(
  'what was not sent or is empty stays off: %j',
  (sent) => {
    const none = { 'FF-layer-in-worldview': [], 'FF-excluded-rules': [] }
    expect(readFeatureFlags(sent)).toEqual(none)
  },
)
