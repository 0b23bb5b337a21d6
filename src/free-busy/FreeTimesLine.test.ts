import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, reactive } from 'vue'
import { EXCHANGE_AVAILABILITY_STATUS } from '@/core/codes'
import { expectAccessible, serve, show } from '@/core/testing'
import FreeTimesLine from './FreeTimesLine.vue'

const { AVAILABLE, BUSY, UNKNOWN } = EXCHANGE_AVAILABILITY_STATUS

test('nothing moves when people turn out to be busy; other times open only when asked for', async () => {
  serve('outlookavailabilitysuggestedtimes', [
    { fromtime: '2027-03-04T09:00:00.000Z', totime: '2027-03-04T10:00:00.000Z' },
  ])
  const props = reactive({
    exchangeAvailability: { users: {}, counts: { [AVAILABLE]: 0, [BUSY]: 0, [UNKNOWN]: 0 } },
    mayAllBeFree: true,
    onChoose: vi.fn(),
    userIds: [5],
    startDate: new Date(2027, 2, 1, 9),
    endDate: new Date(2027, 2, 1, 10),
    timezone: 'UTC',
  })
  const shown = await show(() =>
    h('div', { style: 'inline-size: 22rem' }, [h(FreeTimesLine, props)]),
  )
  const height = () => shown.element().scrollHeight
  const before = height()
  props.exchangeAvailability.counts[BUSY] = 2
  const open = shown.getByRole('button')
  await expect.element(open).toHaveAttribute('aria-expanded', 'false')
  expect(height()).toBe(before)

  await open.click()
  // The requested day has no free time, so the suggestions are for another day.
  await expect.element(shown.getByRole('heading')).toHaveTextContent(/4/)
  await expect.element(shown.getByRole('option')).toBeVisible()
  await expectAccessible(shown)

  const list = shown.getByRole('listbox').element()
  list.focus()
  await userEvent.keyboard('{ArrowDown}{Enter}')
  expect(props.onChoose).toHaveBeenCalledOnce()
  // The list is about to leave.
  expect([document.body, list, ...list.children]).not.toContain(document.activeElement)
})
