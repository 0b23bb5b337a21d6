import { expect, test, vi } from 'vitest'
import { userEvent, type Locator } from 'vitest/browser'
import { h, nextTick, reactive, ref } from 'vue'
import { RULE_TYPES } from '@/core/codes'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { show } from '@/core/testing'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import type { LayerReport, LayerRule } from '@/scripts/workers/getLayers'
import { useGuiStore } from '@/ui/guiStore'
import FloorPlanMap from './FloorPlanMap.vue'
import { buildLayerStyles } from './layers/layerStyles'
import { ol } from './olPieces'
import type { Plan } from './plan'

/** The size of both the map and its picture, so that the scale is 1:1. */
const WIDTH = 300
const HEIGHT = 200
const picture = (colour = 'white') =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}"><path fill="${colour}" d="M0 0h300v200H0z"/></svg>`)}`
const floor = (floorplanId: number, coords: Record<number, number[]>, imageSrc = picture()) => ({
  floorplanId,
  imageSrc,
  locationCoords: new Map(Object.entries(coords).map(([id, list]) => [Number(id), list])),
})
const ground = floor(1, { 7: [50, 100], 8: [250, 100] })

/** Renders a map with reactive props, and records its events. */
async function showMap(given: Record<string, unknown> = {}, slots = {}) {
  const onSelect = vi.fn()
  const onDeselect = vi.fn()
  const props = reactive({
    plan: ground as Plan | undefined,
    availability: [{ locationid: 8 }] as { locationid: number }[] | undefined,
    layerStyles: buildLayerStyles({ availability: true }),
    runnableLayers: [] as (LayerReport | LayerRule)[],
    autoZoomLocations: [] as number[],
    hideControls: true,
    style: { width: `${WIDTH}px`, height: `${HEIGHT}px` },
    onSelect,
    onDeselect,
    ...given,
  })
  const map = await show({ render: () => h(FloorPlanMap, props, slots) })
  return { map, props, onSelect, onDeselect }
}

const colours = {
  free: [29, 133, 83],
  halo: [255, 255, 255],
  unknown: [95, 107, 124],
  none: [0, 0, 0],
  refused: [213, 33, 41],
  advised: [254, 192, 47],
}

/** The name of the marks' colour at a point; a taken place is hollow. */
function markAt(map: Locator, x: number, y: number) {
  const canvas = map.element().querySelector<HTMLCanvasElement>('.floor-plan-marks canvas')
  const plan = map.element().getBoundingClientRect()
  const { left = 0, top = 0, width = 1 } = canvas?.getBoundingClientRect() ?? {}
  const ratio = (canvas?.width ?? 0) / width
  const across = (plan.left + x - left) * ratio
  const down = (plan.top + y - top) * ratio
  const data = canvas?.getContext('2d')?.getImageData(across, down, 1, 1).data
  // Semi-transparent colours are read back with rounding errors.
  const isNear = (known: number[]) =>
    known.every((value, index) => Math.abs(value - (data?.[index] ?? -9)) <= 3)
  return Object.entries(colours).find(([, known]) => isNear(known))?.[0]
}

const press = (map: Locator, x: number, y: number) =>
  map.getByRole('region').click({ position: { x, y } })

test('tells free from taken, and which place was meant', async () => {
  const { map, props, onSelect, onDeselect } = await showMap({
    nearbyColleaguesData: [{ locationid: 8, name: 'Ada' }],
    floorName: 'Floor 4',
  })
  await expect.element(map.getByRole('region', { name: 'Floor plan of Floor 4' })).toBeVisible()
  await expect.poll(() => markAt(map, 50, 100)).toBe('free')
  await press(map, 60, 110)
  const near = (value: number) => expect.closeTo(value, 0)
  const place = { locationid: 7, floorplanId: 1, setColleague: false, x: near(60), y: near(110) }
  expect(onSelect).toHaveBeenLastCalledWith(place)

  props.availability = [{ locationid: 7 }]
  await expect.poll(() => markAt(map, 50, 106)).toBe('halo')
  props.availability = undefined
  await expect.poll(() => markAt(map, 50, 106)).toBe('unknown')

  map.getByRole('region').element().focus()
  await userEvent.keyboard('{ArrowRight}')
  await expect
    .poll(async () => {
      await userEvent.keyboard('{Enter}')
      return onSelect.mock.lastCall?.[0]
    })
    .toMatchObject({ locationid: 8, setColleague: true })

  expect(onDeselect).not.toHaveBeenCalled()
  props.layerStyles = []
  await nextTick()
  await press(map, 60, 110)
  expect(onDeselect).toHaveBeenCalledOnce()
})

test.for(['ltr', 'rtl'])('the card stands above its place, written %s', async (dir) => {
  const layerStyles = buildLayerStyles({ current: 7, overlay: true })
  const card = () => h('div', { style: 'width: 40px' }, 'Card')
  const { map } = await showMap({ dir, layerStyles }, { 'sign-post': card })
  await expect.element(map.getByText('Card')).toBeVisible()
  const middle = () => {
    const { left, width } = map.getByText('Card').element().getBoundingClientRect()
    return left + width / 2 - map.element().getBoundingClientRect().left
  }
  await expect.poll(middle).toBeCloseTo(50, 0)
})

test.each([
  ['hides the floors and controls, which would cover it', 440, false],
  ['leaves them', 832, true],
])('on a low map, a place’s card %s (%i px)', async (_, width, isShown) => {
  const card = ref(false)
  const { map } = await showMap(
    {
      layerStyles: buildLayerStyles({ current: 7, overlay: true }),
      hideControls: false,
      style: { width: `${width}px`, height: '225px' },
    },
    { 'sign-post': () => card.value && h('div', { class: 'sign-post' }, 'Card') },
  )
  useGuiStore().isMobile = false
  const zoomOut = map.getByRole('button', { name: 'Zoom out', includeHidden: true })
  await expect.element(zoomOut).toBeVisible()
  card.value = true
  await expect.element(map.getByText('Card')).toBeVisible()
  await expect
    .poll(() => zoomOut.element().checkVisibility({ visibilityProperty: true }))
    .toBe(isShown)
  card.value = false
  await expect.element(zoomOut).toBeVisible()
})

test('a place that is led to stays in sight with its card, also when others join the plan', async () => {
  const layerStyles = buildLayerStyles({ current: 7, overlay: true })
  const card = () => h('div', { style: 'width: 120px; height: 50px' }, 'Card')
  const found = { layerStyles, autoZoomLocations: [7], maxAutoZoom: 4 }
  const { map, props } = await showMap(
    { ...found, plan: floor(2, { 7: [250, 40] }) },
    { 'sign-post': card },
  )
  const offset = () => {
    const { left, width } = map.getByText('Card').element().getBoundingClientRect()
    return left + width / 2 - map.element().getBoundingClientRect().left - WIDTH / 2
  }
  await expect.poll(offset).toBeCloseTo(0, 0)
  for (const plan of [floor(1, { 7: [50, 180] }), floor(1, { 7: [50, 180], 8: [250, 100] })]) {
    props.plan = plan
    await new Promise((resolve) => setTimeout(resolve, 500))
    // On a slow machine the animation may still be running.
    await expect.poll(offset).toBeCloseTo(0, 0)
  }
})

test('never shows a floor’s places on the picture of another', async () => {
  const { map, props } = await showMap()
  await expect.poll(() => markAt(map, 50, 100)).toBe('free')

  const seen = new Set<string>()
  const look = () => {
    const src = map.element().querySelector<HTMLImageElement>('.floor-plan-ground img')?.src ?? ''
    const colour = /fill%3D%22(\w+)/.exec(src)?.[1]
    seen.add([colour, markAt(map, 50, 100), markAt(map, 150, 100)].join(' '))
  }
  look()
  const looking = setInterval(look)
  // Two quick choices: the newer one wins.
  props.plan = floor(2, { 9: [150, 50] }, picture('silver'))
  props.availability = [{ locationid: 7 }, { locationid: 9 }]
  await nextTick()
  props.plan = floor(3, { 10: [150, 100] }, picture('gold'))
  await expect.poll(() => markAt(map, 150, 100)).toBe('free')
  clearInterval(looking)
  look()
  expect([...seen]).toEqual(['white free none', 'gold none free'])
})

test('places that have moved on the same picture are drawn anew', async () => {
  const { map, props } = await showMap()
  await expect.poll(() => markAt(map, 50, 100)).toBe('free')
  await map.getByRole('region').element().dispatchEvent(new Event('focus'))
  props.plan = floor(1, { 7: [150, 100], 8: [250, 100] })
  await expect.poll(() => markAt(map, 150, 100)).toBe('free')
  expect(markAt(map, 50, 100)).toBe('none')
})

test('a plan that fails can be tried again, and another one starts afresh', async () => {
  const { map, props } = await showMap({ plan: floor(1, { 7: [50, 100] }, 'data:image/png,no') })
  await expect.element(map.getByRole('alert')).toBeVisible()
  await map.getByRole('button', { name: 'Try again' }).click()
  await expect.element(map.getByRole('alert')).toBeVisible()
  props.plan = ground
  await expect.poll(() => markAt(map, 50, 100)).toBe('free')
  await expect.element(map.getByRole('alert')).not.toBeInTheDocument()
})

test('a picture that never comes can be asked for again', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const request = vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(() => {})
  const { map } = await showMap()
  await vi.waitFor(() => expect(request).toHaveBeenCalled())
  vi.advanceTimersByTime(60_000)
  await expect.element(map.getByRole('alert')).toBeVisible()
  request.mockRestore()
  await map.getByRole('button', { name: 'Try again' }).click()
  await expect.element(map.getByRole('alert')).not.toBeInTheDocument()
})

test('the plan moves to its places at first and when they change, but not back', async () => {
  const { map, props } = await showMap({ autoZoomLocations: [7], hideControls: false })
  const width = () => map.element().querySelector('img')?.getBoundingClientRect().width ?? 0
  await expect.poll(width).toBeGreaterThan(WIDTH + 1)
  const near = width()
  await map.getByRole('button', { name: 'Show everything' }).click()
  await expect.poll(width).toBeCloseTo(WIDTH)
  props.availability = [{ locationid: 7 }]
  props.autoZoomLocations = [7]
  await expect.poll(() => markAt(map, 50, 106)).toBe('halo')
  expect(width()).toBeCloseTo(WIDTH)
  props.autoZoomLocations = [8]
  await expect.poll(width).toBeCloseTo(near)
  await map.getByRole('button', { name: 'Zoom in' }).click()
  await expect.poll(width).toBeGreaterThan(near + 1)
})

/** A layer that fills the lower left corner with its loader's colour; its ring is unclosed. */
function report(guid: string, dataloadercode: string): LayerReport {
  const sourcecode = `
    var corner = new ol.Feature(new ol.Polygon([[[0, 0], [100, 0], [0, 100]]]))
    corner.setStyle(new ol.Style({ fill: new ol.Fill({ color: dataloader_data }) }))
    resolve([corner])`
  const sections = [{ sourcecode: 'nothing()' }, { sourcecode }]
  return { guid, name: guid, dataloadercode, sections, layer_visible: true }
}

function cornerOf(map: Locator) {
  const canvas = map.element().querySelector<HTMLCanvasElement>('.ol-layer canvas')
  const ratio = (canvas?.width ?? 0) / WIDTH
  const context = canvas?.getContext('2d')
  const pixel = context?.getImageData(10 * ratio, (HEIGHT - 10) * ratio, 1, 1).data
  return String(Array.from(pixel ?? []).slice(0, 3))
}

test('the newest layers win, and one that fails harms no other', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const late = `setTimeout(function () { resolve('rgb(9, 9, 9)') }, 300)`
  const { map, props } = await showMap({
    runnableLayers: [report('broken', 'nothing()'), report('fills', late)],
    reservation: new ReservationOccurrence(),
  })
  await expect.element(map.getByLabelText('Loading')).toBeVisible()
  const colour = `resolve('rgb(' + [parameters_data.red, reservationLocations, 3] + ')')`
  props.runnableLayers = [
    {
      ...report('fills', `var reservationLocations = parameters_data.ids.length; ${colour}`),
      parameters: [
        { id: 'none', defaultvalue: '' },
        { id: 'red', defaultvalue: '200 + 1' },
        { id: 'ids', defaultvalue: 'reservation.locationIds()' },
      ],
    },
  ]
  await expect.poll(() => cornerOf(map)).toBe('201,0,3')
  await new Promise((resolve) => setTimeout(resolve, 400))
  expect(cornerOf(map)).toBe('201,0,3')
  expect(warn).toHaveBeenCalledWith('A map layer failed', expect.any(ReferenceError))

  props.runnableLayers = []
  await expect.poll(() => map.element().querySelector('.ol-layer')).toBeNull()
})

test('places far from each other are marked wherever the plan is moved', async () => {
  // The top padding is larger than the bottom one, so the place lands below the middle.
  const near = { autoZoomLocations: [7], maxAutoZoom: 4, availability: [] }
  const { map, props } = await showMap(near)
  await expect.poll(() => markAt(map, 150, 115)).toBe('free')
  props.autoZoomLocations = [8]
  await expect.poll(() => markAt(map, 150, 115)).toBe('none')
  await expect.poll(() => markAt(map, 150, 115)).toBe('free')
  props.availability = [{ locationid: 8 }]
  await expect.poll(() => markAt(map, 150, 121)).toBe('halo')
})

test('a plan turns with the phone, back to what it was about', async () => {
  const { map, props } = await showMap({ autoZoomLocations: [7], maxAutoZoom: 4 })
  const picture = () => map.element().querySelector('img')?.getBoundingClientRect()
  await expect.poll(() => picture()?.width).toBeCloseTo(8 * WIDTH)
  props.style = { width: `${HEIGHT / 2}px`, height: `${WIDTH}px` }
  await expect.poll(() => picture()?.width).toBeCloseTo(8 * (HEIGHT / 2))
})

test('a whole plan stays whole when its map is resized, and a closer look where it is', async () => {
  const { map, props } = await showMap({ hideControls: false })
  const width = () => map.element().querySelector('img')?.getBoundingClientRect().width
  const resize = (share: number) =>
    (props.style = { width: `${share * WIDTH}px`, height: `${share * HEIGHT}px` })
  await expect.poll(width).toBeCloseTo(WIDTH)
  resize(1.2)
  await expect.poll(width).toBeCloseTo(1.2 * WIDTH)

  await map.getByRole('button', { name: 'Zoom in' }).click()
  const near = (1.2 * WIDTH * 32) / 25
  await expect.poll(width).toBeCloseTo(near)
  resize(1)
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(width()).toBeCloseTo(near)
  await map.getByRole('button', { name: 'Show everything' }).click()
  await expect.poll(width).toBeCloseTo(WIDTH)

  await map.getByRole('button', { name: 'Zoom in' }).click()
  await expect.poll(width).toBeCloseTo((WIDTH * 32) / 25)
  resize(1.2)
  await new Promise((resolve) => setTimeout(resolve, 100))
  await map.getByRole('button', { name: 'Zoom out' }).click()
  await expect.poll(width).toBeCloseTo(1.2 * WIDTH)
  resize(1)
  await expect.poll(width).toBeCloseTo(WIDTH)

  // The map shrinks before the movement to the place has ended.
  props.autoZoomLocations = [7]
  resize(0.8)
  await expect.poll(width).toBeCloseTo((WIDTH * 32) / 18, 1)
})

test('a rule marks the places at which it objects', async () => {
  const rule = (fields: Partial<LayerRule>): LayerRule => ({
    id: 1,
    name: 'Rule',
    ruletype: RULE_TYPES.SAVE,
    code: 'exec(reservation.locations()[0].id !== 3)',
    layer_visible: true,
    ...fields,
  })
  const room = (left: number) => [left, 0, left + 90, 0, left + 90, 200, left, 200]
  const { map, props } = await showMap({
    plan: floor(1, { 1: room(0), 2: room(100), 3: room(200), 4: [150, 100] }),
    layerStyles: [],
    reservation: new ReservationOccurrence(),
  })
  useLocationInfoStore().updateCache([1, 2, 3].map((id) => ({ id, name: `Room ${id}` })))
  props.runnableLayers = [
    rule({ optional: true, locations: [1, 3] }),
    rule({ id: 2, locations: [2] }),
  ]
  await expect.poll(() => markAt(map, 20, 20)).toBe('advised')
  await expect.poll(() => markAt(map, 120, 20)).toBe('refused')
  expect(markAt(map, 220, 20)).toBe('none')
  await expect.element(map.getByText('Not allowed')).toBeVisible()
  await expect.element(map.getByText('Not recommended')).toBeVisible()
  props.runnableLayers = [rule({ id: 2, locations: [2] })]
  await expect.element(map.getByText('Not recommended')).not.toBeInTheDocument()
  await expect.element(map.getByText('Not allowed')).toBeVisible()
})

test('scripts find every piece of the map library that they were promised', () => {
  expect(Object.values(ol).filter((piece) => typeof piece === 'function')).toHaveLength(28)
})
