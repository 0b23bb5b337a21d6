import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { h, ref } from 'vue'
import { show } from '@/core/testing'
import { prepareReservationSummaryHtml } from './prepareReservationSummaryHtml'
import SummaryText from './SummaryText.vue'

const sentence = 'Bring the figures of the last quarter, and those of the one before. '.repeat(4)

const MAIL = `<span class="vx3-template">
  <table width="600">
    <tr><td colspan="2">Quarterly planning</td></tr>
    <tr><td width="50"><img src="res-details-location.png"></td><td>Lighthouse</td></tr>
  </table>
  <table width="600">
    <tr><td>Preparation</td><td width="100%">${sentence}</td></tr>
    <tr><td>Call</td><td>https://calls.example/${'a'.repeat(120)}</td></tr>
  </table>
  <table><tr><td>Coffee and biscuits</td><td align="right">12.50</td></tr></table>
  <p class="hiddenLink"><a href="https://a.example">For machines</a></p>
</span>`

const cell = (text: string) => page.getByText(text, { exact: true }).element()

function linesOf(text: string) {
  const range = document.createRange()
  range.selectNodeContents(cell(text))
  return range.getClientRects().length
}

test('the tables of a mail can be read on a phone', async () => {
  const html = ref(await prepareReservationSummaryHtml(MAIL, {}))
  const summary = { html, state: ref('loaded') }
  await show({
    render: () => h('div', { style: 'width: 320px' }, h(SummaryText as object, { summary })),
  })

  expect(['Quarterly planning', 'Preparation', 'Coffee and biscuits'].map(linesOf)).toEqual([
    1, 1, 1,
  ])
  expect(cell('Lighthouse').previousElementSibling?.clientWidth).toBe(32)
  expect(getComputedStyle(cell('12.50')).textAlign).toContain('right')
  expect(cell('Lighthouse').closest('.summary-text')?.scrollWidth).toBe(320)
  await expect.element(page.getByText('For machines')).not.toBeVisible()
})
