/*
 * Runs HTML through `trustedHtml` and compares the resulting string exactly. `kept` and `table`
 * are both input and expectation, since they must come back unchanged.
 */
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

/**
 * These values look like no allowed address, so the attributes stay only because
 * `ADD_URI_SAFE_ATTR` lists them.
 */
const table =
  '<table width="100%"><tbody><tr><td colspan="2" rowspan="3" align="right">A</td></tr></tbody></table>'

// Several refused addresses end in `.png`, which shows that an image extension alone isn't enough:
// a colon or two leading slashes still rule them out.
test.each([
  ['keeps the layout of tables', table, table],
  ['keeps markup and its links', kept, kept],
  [
    'runs nothing',
    '<img src="x.png" onerror="alert(1)"><script>alert(1)</script>',
    '<img src="x.png">',
  ],
  ['follows no other scheme', '<a href=" java&#10;script:alert(1)//a.png">A</a>', '<a>A</a>'],
  [
    'leads nowhere else without saying so',
    '<a href="//host.example/a.png">A</a><a href="\\\\host.example/a.png">B</a><a href="/\t/host.example/a.png">C</a>',
    '<a>A</a><a>B</a><a>C</a>',
  ],
  [
    'takes no drawings, whose links are of another kind',
    '<svg><a href="https://a.example" xlink:href="https://a.example"><text>A</text></a></svg><math href="https://a.example"></math>B',
    'B',
  ],
  [
    'leaves the page alone',
    '<style>* { display: none }</style><form><b style="position: fixed; inset: 0">A</b></form>',
    '<b>A</b>',
  ],
])('%s', async (_, html, safe) => {
  expect(await trustedHtml(html)).toBe(safe)
})
