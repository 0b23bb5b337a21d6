/*
 * Pairs link texts with the exact action expected from the parser, or null where the text is no
 * app link or has an unknown code.
 */
import { expect, test } from 'vitest'
import { parseScannedUrl } from './appLinks'

const dbtoken = 'acme'

// Small differences matter here. Without a trailing slash `occurrencedate` is null, with one it is
// an empty string. One location stays a string while two become a list, and empty parts of a list
// are dropped. An hmac that can't be percent-decoded, such as `100%`, is kept as it is.
test.each([
  ['fennoro://acme', { action: 'home', dbtoken }],
  ['fennoro://acme/R', { action: 'home', dbtoken }],
  ['fennoro://acme/R/123', { action: 'view', dbtoken, reservationid: '123', occurrencedate: null }],
  [
    'fennoro://acme/RC/123/',
    { action: 'checkin', dbtoken, reservationid: '123', occurrencedate: '' },
  ],
  [' FENNORO://acme/L/42', { action: 'location', dbtoken, locationid: '42' }],
  ['\0fennoro://acme/U/7', { action: 'user', dbtoken, userid: '7' }],
  ['fennoro://acme/CR/7', { action: 'create', dbtoken, locationid: '7' }],
  ['fennoro://acme/CR/7/8', { action: 'create', dbtoken, locationid: ['7', '8'] }],
  ['fennoro://acme/LS/1//2/', { action: 'local', dbtoken, locationids: ['1', '2'] }],
  ['fennoro://acme/P/dev1/9', { action: 'panel', dbtoken, deviceid: 'dev1', locationid: '9' }],
  ['fennoro://acme/P/dev1', { action: 'panel', dbtoken, deviceid: 'dev1', locationid: 0 }],
  ['fennoro://PR/dev1/n1', { action: 'panelregister', deviceid: 'dev1', devicenonce: 'n1' }],
  [
    'fennoro://PC/dev1/n1/a%2Fb%3D',
    { action: 'panelconfirmation', deviceid: 'dev1', devicenonce: 'n1', hmac: 'a/b=' },
  ],
  [
    'fennoro://PC/dev1/n1/100%',
    { action: 'panelconfirmation', deviceid: 'dev1', devicenonce: 'n1', hmac: '100%' },
  ],
  ['fennoro://acme/XX/1', null],
  ['fennoro:/acme/R/1', null],
  ['fennoro:', null],
  ['https://example.com/acme/R/1', null],
])('%j', (link, action) => {
  expect(parseScannedUrl(link)).toEqual(action)
})
