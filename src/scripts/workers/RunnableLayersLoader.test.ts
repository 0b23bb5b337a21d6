import { expect, test } from 'vitest'
import { h } from 'vue'
import { serve, show } from '@/core/testing'
import RunnableLayersLoader from './RunnableLayersLoader.vue'

interface Row {
  guid: string
  layertype: number
  sourceid: number | string
  visible?: boolean
  nodatamsg?: string
  parameters?: unknown[]
}

/** Shows what the loader yields as JSON. */
async function load(rows: Row[], ...failures: number[]) {
  serve('LoadRunnable', ...failures, rows)
  serve('GetEnabledRules', [{ id: 1, name: 'rule', code: 'exec()' }])
  serve('GetReport', ({ body: { reportId } }: { body: { reportId: string } }) =>
    reportId === 'gone'
      ? Response.json({}, { status: 500 })
      : { guid: reportId, dataloadercode: ` //${reportId}` },
  )
  const shown = await show(
    RunnableLayersLoader,
    { hideFindAColleague: true },
    {
      default: ({ value, retry }: { value: unknown; retry?: () => void }) => [
        h('output', JSON.stringify(value)),
        retry && h('button', { onClick: retry }, 'Retry'),
      ],
    },
  )
  return { shown, layers: () => JSON.parse(shown.getByRole('status').element().textContent ?? '') }
}

test('rows that share a report keep their own ways, and those without one are left out', async () => {
  const shared = { layertype: 3, sourceid: 'openlayers' }
  const { layers } = await load([
    { guid: 'a', ...shared, visible: true, nodatamsg: 'none', parameters: [1] },
    { guid: 'find-a-colleague', ...shared },
    { guid: 'b', ...shared, visible: false },
    { guid: 'c', layertype: 3, sourceid: 'gone' },
    { guid: 'd', layertype: 3, sourceid: 'startup' },
    { guid: 'e', layertype: 2, sourceid: 99 },
    { guid: 'f', layertype: 2, sourceid: 1, visible: true },
  ])
  expect(layers()).toEqual([])
  const report = { layertype: 3, dataloadercode: ' //openlayers' }
  await expect.poll(layers).toMatchObject([
    { ...report, guid: 'a', layer_visible: true, nodatamsg: 'none', parameters: [1] },
    { ...report, guid: 'b', layer_visible: false },
    { id: 1, guid: 'f', layertype: 2, name: 'rule', code: 'exec()', layer_visible: true },
  ])
})

test('what they belong to is there without layers, too, and can ask for them again', async () => {
  const rows = [{ guid: 'a', layertype: 2, sourceid: 1, visible: true }]
  const { shown, layers } = await load(rows, 500)
  await shown.getByRole('button').click()
  await expect.poll(layers).toHaveLength(1)
  expect(shown.getByRole('button').query()).toBeNull()
})
