/*
 * Mounts the loader with reactive ids and reads the text its slots render, to see when places are
 * requested and what is shown meanwhile. The served endpoint knows three places and can be made to
 * fail during a test.
 */
import { expect, test } from 'vitest'
import { defineComponent, h, nextTick, reactive } from 'vue'
import { serve, show, type AskedRequest } from '@/core/testing'
import LocationsLoader from './LocationsLoader.vue'

const names: Record<number, string> = { 1: 'Anchor', 2: 'Bridge', 3: 'Canal' }

/** Serves three places, or an error while `server.fails` is set. */
function serveLocations(server: { fails?: boolean } = {}) {
  return serve('Services/LocationsWS.svc/GetLocations', ({ body }: AskedRequest) => {
    if (server.fails) return Response.json({ message: 'No' }, { status: 500 })
    const { locationids } = body as { locationids: number[] }
    // Unknown ids are left out of the answer, so 9 gives no place and no error.
    return locationids.flatMap((id) => (names[id] ? { id: Number(id), name: names[id] } : []))
  })
}

async function showLocations(ids: number[], hasLoading = false) {
  const props = reactive({ ids })
  const shown = await show(
    defineComponent({
      render: () =>
        h(LocationsLoader, props, {
          default: ({ value }: { value: { name: string }[] }) =>
            h('p', `Places: ${value.map(({ name }) => name).join(' ')}`),
          ...(hasLoading && { loading: () => h('p', 'Loading') }),
        }),
    }),
  )
  const text = () => shown.element().textContent
  return { props, text }
}

test('known places come at once, others are loaded, unknown ones are left out', async () => {
  const requests = serveLocations()
  const { props, text } = await showLocations([3, 1, 9], true)
  expect(text()).toBe('Loading')
  await expect.poll(text).toBe('Places: Canal Anchor')
  props.ids = [1, 3]
  await nextTick()
  // A single tick is enough because both places are known. They follow the order of `ids`, and no
  // second request is made.
  expect(text()).toBe('Places: Anchor Canal')
  expect(requests).toHaveLength(1)
  props.ids = []
  await nextTick()
  expect(text()).toBe('Places: ')
})

test('without a placeholder the former places stay, also when the new ones fail', async () => {
  const server = { fails: false }
  serveLocations(server)
  const { props, text } = await showLocations([1])
  // Without a loading slot, nothing is shown until the first answer.
  expect(text()).toBe('')
  await expect.poll(text).toBe('Places: Anchor')
  server.fails = true
  props.ids = [2]
  // A failure changes nothing on screen that could be polled for, so the test gives the request
  // time to fail.
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(text()).toBe('Places: Anchor')
  server.fails = false
  props.ids = [2, 1]
  await expect.poll(text).toBe('Places: Bridge Anchor')
})
