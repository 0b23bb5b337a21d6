import { expect, test } from 'vitest'
import { trustedHtml } from './trustedHtml'

const kept = [
  '<h1 class="a">Plan</h1><img src="res-details-clock.png">',
  ...[
    'fennoro://acme/CI/1',
    'https://a.example',
    'http://a.example',
    'mailto:a@b.example',
    'tel:+441',
  ].map((address) => `<a href="${address}">A</a>`),
].join('')

test.each([
  ['keeps markup and its links', kept, kept],
  [
    'runs nothing',
    '<img src="x.png" onerror="alert(1)"><script>alert(1)</script>',
    '<img src="x.png">',
  ],
  ['follows no other scheme', '<a href=" java&#10;script:alert(1)//a.png">A</a>', '<a>A</a>'],
  [
    'leaves the page alone',
    '<style>* { display: none }</style><form><b style="position: fixed; inset: 0">A</b></form>',
    '<b>A</b>',
  ],
])('%s', async (_, html, safe) => {
  expect(await trustedHtml(html)).toBe(safe)
})
