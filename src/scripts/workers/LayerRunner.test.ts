/*
 * Shows `LayerRunner` with made-up start-up layers and checks which of them run, in what order and
 * with what data. The layers report by posting to `/tell`, so the tests read the recorded
 * requests, polling because the layers run on after the component is shown.
 */
import { expect, test, vi } from 'vitest'
import { serve, show } from '@/core/testing'
import { LayerRunner } from './LayerRunner'

interface Layer {
  code?: string
  sections?: string[]
  execorder?: number
  parameters?: { id: string; defaultvalue: string }[]
}

/** Serves and runs the start-up layers. Returns a getter for what they posted to `/tell`. */
async function runAtStart(layers: Record<string, Layer | undefined>) {
  // Each key serves as guid, source id and name, so the expected log entries can name the layer by
  // it.
  const rows = Object.keys(layers).map((guid) => ({ guid, layertype: 3, sourceid: guid }))
  serve('LoadRunnable', [{ guid: 'rule', layertype: 2, sourceid: 1 }, ...rows])
  serve('GetReport', ({ body: { reportId } }: { body: { reportId: string } }) => {
    const { code = '', sections = [], ...rest } = layers[reportId] ?? {}
    // A key with the value undefined stands for a layer that is listed but can't be fetched.
    if (!layers[reportId]) return Response.json({ message: 'Gone' }, { status: 404 })
    const dataloadercode = `//startup\nconst tell = (text) => fns.network.request('/tell', { body: JSON.stringify({ text }) })\n${code}`
    // Code with a first comment line of its own is served as it is; other code gets the
    // `//startup` line and the `tell` helper.
    return {
      guid: reportId,
      name: reportId,
      ...rest,
      dataloadercode: code.startsWith('//') ? code : dataloadercode,
      sections: sections.map((section) => ({
        sourcecode: `const tell = (text) => fns.network.request('/tell', { body: JSON.stringify({ text }) })\n${section}`,
      })),
    }
  })
  const told = serve('/tell', {})
  const component = { render: () => null }
  await show(LayerRunner, { layerPlatforms: ['startup'] }, {}, [
    { path: '/', name: 'authenticated.agenda', component },
    {
      path: '/bot/:chat_id/:instance_id',
      name: 'authenticated.agenda.chat.chat.instance',
      component,
    },
  ])
  return () => told.map(({ body }) => (body as { text: unknown }).text)
}

const end = 'fns.runtime.exec()'
/**
 * Ends in a call that returns a promise, so a test can append `.catch` to it.
 */
const openChat = `await (await require('base_helpers')).chat.requestLaunchPromise('desk', '1')`

test('layers run in their order, with data and parameters for their sections', async () => {
  const told = await runAtStart({
    last: { execorder: 2, code: `await tell('last'); ${end}` },
    first: {
      execorder: 1,
      code: `fns.runtime.exec({ rows: 3 })`,
      parameters: [{ id: 'sum', defaultvalue: '3 + 4' }],
      sections: [`await tell([data, layer_params]); ${end}`],
    },
    map: { code: `//openlayers\nawait fns.network.request('/tell')` },
  })
  // `execorder` puts `first` ahead although it is listed second, and its parameter '3 + 4' arrives
  // calculated. If `map` had run, its own request would show up here.
  await expect.poll(told).toEqual([[{ rows: 3 }, { sum: 7 }], 'last'])
})

test('what fails harms only itself', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const told = await runAtStart({
    missing: undefined,
    unreadable: { code: 'const = 1', sections: [`await tell('never')`] },
    'bad parameter': {
      code: 'fns.runtime.exec(0)',
      parameters: [{ id: 'x', defaultvalue: 'nothing' }],
      sections: [`await tell([data, layer_params]); ${end}`, 'fns.runtime.execFail("no")'],
    },
    last: { code: `await tell('last'); ${end}` },
  })
  // The 0 from the loader reaches the section as null after JSON, and the parameter is left out
  // because its default names an unknown variable. The section still runs, and so does the layer
  // after it.
  await expect.poll(told).toEqual([[null, {}], 'last'])
  // The list is exact: the layer that couldn't be fetched causes no warning of its own.
  expect(warn.mock.calls).toEqual([
    ['Rejected loading layer data', 'unreadable', expect.any(Error)],
    ['Error getting layer parameters', 'bad parameter', expect.any(Error)],
    ['Error loading layer section', 'bad parameter', 'no'],
  ])
})

test.for([
  { name: 'is the last that happens', sections: [], next: [] },
  {
    name: 'is not, when the layer says so',
    sections: ['fns.runtime.exec({ continue: true })'],
    next: ['next'],
  },
])('a chat that a layer opens $name', async ({ sections, next }) => {
  const log = vi.spyOn(console, 'log').mockReturnValue()
  const told = await runAtStart({
    chat: {
      code: `${openChat}; ${end}`,
      sections: [...sections, `await tell('own section'); ${end}`],
    },
    next: { code: `await tell('next'); ${end}` },
    third: { code: `${openChat}.catch(({ code }) => tell(code)); ${end}` },
  })
  // Once `next` has run, `third` asks for a chat as well; that request is rejected, and its code 2
  // is told.
  if (next.length) await expect.poll(told).toEqual(['own section', ...next, 2])
  else {
    // `third` comes after `next`, so once it is skipped, `next` can't report any more and its
    // absence is certain.
    await expect.poll(() => log.mock.calls.at(-1)).toEqual(['Skipping layer', 'third', '(stopped)'])
    expect(told()).toEqual(['own section'])
  }
})
