import { expect, test } from 'vitest'
import { LONDON } from '../samplePickerServices'
import { showPicker } from '../showPicker'
import TimeRangeWithTimezone from './TimeRangeWithTimezone.vue'

test('a reservation of a whole day names both its times', async () => {
  const start = new Date('2026-07-01T08:00:00Z')
  const end = new Date('2026-07-02T08:00:00Z')
  const screen = await showPicker(TimeRangeWithTimezone, { tz: LONDON, start, end })
  await expect.element(screen.getByText('09:00 – 09:00')).toBeVisible()
})
