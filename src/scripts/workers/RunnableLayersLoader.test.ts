import { expect, test } from 'vitest'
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
async function load(rows: Row[] | number, props = {}) {
  serve('LoadRunnable', rows)
  serve('GetEnabledRules', [{ id: 1, name: 'rule', code: 'exec()' }])
  serve('GetReport', ({ body: { reportId } }: { body: { reportId: string } }) =>
    reportId === 'gone'
      ? Response.json({}, { status: 500 })
      : { guid: reportId, dataloadercode: ` //${reportId}` },
  )
  const shown = await show(RunnableLayersLoader, props, {
    default: ({ value }: { value: unknown }) => JSON.stringify(value),
    loading: () => 'Loading',
  })
  expect(shown.element().textContent).toBe('Loading')
  await expect.poll(() => shown.element().textContent).not.toBe('Loading')
  return JSON.parse(shown.element().textContent || 'null')
}

test('rows that share a report keep their own ways, and those without one are left out', async () => {
  const shared = { layertype: 3, sourceid: 'openlayers' }
  const layers = await load(
    [
      { guid: 'a', ...shared, visible: true, nodatamsg: 'none', parameters: [1] },
      { guid: 'find-a-colleague', ...shared },
      { guid: 'b', ...shared, visible: false },
      { guid: 'c', layertype: 3, sourceid: 'gone' },
      { guid: 'd', layertype: 3, sourceid: 'startup' },
      { guid: 'e', layertype: 2, sourceid: 99 },
      { guid: 'f', layertype: 2, sourceid: 1, visible: true },
    ],
    { hideFindAColleague: true },
  )
  const report = { guid: 'openlayers', dataloadercode: ' //openlayers' }
  expect(layers).toEqual([
    { ...report, layer_visible: true, nodatamsg: 'none', parameters: [1] },
    { ...report, layer_visible: false },
    { id: 1, name: 'rule', code: 'exec()', layer_visible: true },
  ])
})

test('layers that can’t be read show nothing', async () => {
  expect(await load(500)).toBeNull()
})
