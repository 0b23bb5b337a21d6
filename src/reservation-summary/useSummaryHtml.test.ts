import { expect, test } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { serve } from '@/core/testing'
import { useSummaryHtml } from './useSummaryHtml'

const day = (date: number) => new Date(Date.UTC(2026, 5, date, 9))
const night = (date: number) =>
  new ReservationOccurrence({ id: '7', occurrencedate: day(date), utcoccurrencedate: day(date) })

test('the text is that of the night on screen, however late another one comes', async () => {
  const answers: ((htmloutput: string) => void)[] = []
  serve(
    'GetOccurrenceHtmlSummary',
    () =>
      new Promise((resolve) => answers.push((htmloutput) => resolve({ metaData: { htmloutput } }))),
  )
  const shown = shallowRef(night(10))
  const scope = effectScope()
  const summary = scope.run(() => useSummaryHtml(() => shown.value))
  await expect.poll(() => answers.length).toBe(1)
  shown.value = night(11)
  await expect.poll(() => answers.length).toBe(2)
  answers[1]?.('Second')
  await expect.poll(() => summary?.html.value).toBe('Second')
  answers[0]?.('First')

  const reloading = summary?.reload()
  await expect.poll(() => answers.length).toBe(3)
  expect(summary?.html.value).toBe('Second')
  answers[2]?.('')
  await reloading
  expect(summary?.state.value).toBe('failed')
  scope.stop()
})
