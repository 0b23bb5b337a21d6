import { expect, test } from 'vitest'
import { prepareReservationSummaryHtml } from './prepareReservationSummaryHtml'

const labels = { 'res-details-location.png': 'Place', 'res-details-checkin.png': 'Check in' }

async function prepare(html: string) {
  const shown = document.createElement('div')
  shown.innerHTML = await prepareReservationSummaryHtml(html, labels)
  return shown
}

test('pictures that only mails have become icons, wherever and however often they stand', async () => {
  const shown = await prepare(`<table><tr>
    <td><img src="https://mail.example/img/res-details-location.png"></td>
    <td><img src="/mail/picture?name=res-details-location.png&v=2"><i class="res-details-accepted">x</i></td>
    <td><img src="https://mail.example/logo.png"></td>
  </tr></table>`)
  const icons = Array.from(shown.querySelectorAll('svg'), (icon) => icon.getAttribute('aria-label'))
  expect(icons).toEqual(['Place', 'Place', 'Check in'])
  expect(shown.querySelectorAll('img')).toHaveLength(1)
  expect(shown.querySelector('path')?.getAttribute('d')).toBeTruthy()
  expect(shown.querySelector('table')?.role).toBe('presentation')
})

test('nothing in the text runs, not even while it is read', async () => {
  const alarm = `window.hasRun = true`
  const shown = await prepare(
    `<span><img src="x.png" onerror="${alarm}"><a href="https://a.example" onclick="${alarm}">A</a>
    <a href="javascript:${alarm}">B</a><a href="fennoro://demo/RC/1">C</a></span>`,
  )
  const [site, script, action] = shown.querySelectorAll('a')
  expect(site).toMatchObject({ target: '_blank', rel: 'noopener noreferrer', onclick: null })
  expect(script?.hasAttribute('href')).toBe(false)
  expect(action?.getAttribute('href')).toBe('fennoro://demo/RC/1')
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect('hasRun' in window).toBe(false)
  expect(await prepareReservationSummaryHtml('', labels)).toBe('')
})
