import { expect, test } from 'vitest'
import { trustedHtml } from './trustedHtml'

test.each([
  [
    'keeps markup, actions and sites',
    '<h1 class="a">Plan</h1><a href="fennoro://acme/CI/1">Check in</a><a href="https://a.example">A</a>',
    '<h1 class="a">Plan</h1><a href="fennoro://acme/CI/1">Check in</a><a href="https://a.example">A</a>',
  ],
  ['runs nothing', '<img src="x" onerror="alert(1)"><script>alert(1)</script>', '<img>'],
  ['follows no other scheme', '<a href=" java&#10;script:alert(1)">A</a>', '<a>A</a>'],
  ['leaves the page alone', '<style>* { display: none }</style><form>A</form>', 'A'],
])('%s', async (_, html, safe) => {
  expect(await trustedHtml(html)).toBe(safe)
})
