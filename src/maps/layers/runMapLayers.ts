/*
 * Runs administrators' scripts and rules against the places of one map. A report gets its
 * parameters, then its data from layerData or its loader script, and then its sections draw into
 * one shared vector source. A rule is tested on the places for the current reservation, and
 * outcomes other than a pass go to the map as objections. Both check the signal right before they
 * show anything, because the steps before that may take long.
 */
import type Feature from 'ol/Feature.js'
import type { Coordinate } from 'ol/coordinate.js'
import type Geometry from 'ol/geom/Geometry.js'
import type Polygon from 'ol/geom/Polygon.js'
import { convertASPNETtoDate, convertDateToASPNET } from '@/core/dates/dates'
import { fetchCode } from '@/core/fetchCode'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { compileScript } from '@/scripts/compileScript'
import { WebServicePromise } from '@/scripts/model/WebServicePromise'
import { runLayerRule } from '@/scripts/runLayerRule'
import { applicableRules } from '@/scripts/selectRules'
import type { LayerReport, LayerRule } from '@/scripts/workers/getLayers'
import { layerParameters } from '@/scripts/workers/layerParameters'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import type { FloorPlan } from '../FloorPlan'
import type { ol as Pieces } from '../olPieces'

/** How long a script may take, in milliseconds. */
const PATIENCE = 60_000

interface Pass {
  map: FloorPlan
  layers: readonly (LayerReport | LayerRule)[]
  /** Data by a report's guid, used instead of running its loader. */
  layerData: Readonly<Record<string, unknown>>
  reservation?: ReservationOccurrence
  /** Once it is aborted, nothing more is drawn. */
  signal: AbortSignal
}

/**
 * Draws administrators' layers on a map. A failing layer doesn't affect the others, and keeps its
 * old drawing if it fails before it starts to draw.
 */
export async function runMapLayers({ layers, ...pass }: Pass) {
  pass.map.keepLayers(layers.map(layerKey))
  const outcomes = await Promise.allSettled(
    layers.map((layer) => (isReport(layer) ? drawReport(layer, pass) : drawRule(layer, pass))),
  )
  if (pass.signal.aborted) return
  for (const outcome of outcomes)
    if (outcome.status === 'rejected') console.warn('A map layer failed', outcome.reason)
}

function isReport(layer: LayerReport | LayerRule): layer is LayerReport {
  return 'dataloadercode' in layer
}

/** The key under which the map stores a layer's drawing. */
function layerKey(layer: LayerReport | LayerRule) {
  return String(isReport(layer) ? layer.guid : layer.id)
}

type LayerRun = Omit<Pass, 'layers'>

async function drawReport(layer: LayerReport, { map, layerData, reservation, signal }: LayerRun) {
  const { guid = '', dataloadercode = '' } = layer
  const parameters_data = await layerParameters(
    (layer.parameters ?? []).filter(({ defaultvalue }) => defaultvalue),
    signal,
    reservation,
  )
  // Sorted as numbers, since the default order compares text and would put 10 before 9.
  const locations_data = [...map.places.keys()]
    .toSorted((a, b) => a - b)
    .map(useLocationInfoStore().getCachedLocation)
  // Only truthy data replaces the loader: null, 0 or an empty text under this guid still runs it.
  const dataloader_data =
    layerData[guid] ||
    (await call(dataloadercode, {
      parameters_data,
      locations_data,
      network_info: networkInfo(layer.name),
      convertDateToASPNET,
      convertASPNETtoDate,
      WebServicePromise,
    }))
  const { ol } = await fetchCode(() => import('../olPieces'))
  // Nothing is awaited between this check and showLayer, so an abort can't slip in between. An
  // error before this point leaves the old drawing in place.
  if (signal.aborted) return

  const source = new ol.VectorSource()
  // While a finger drags, ol draws nothing beyond this margin.
  map.showLayer(guid, new ol.VectorLayer({ source, renderBuffer: 500 }))
  const features = placeFeatures(map, ol)
  const given = { dataloader_data, parameters_data, locations_data, ol, features }
  const outcomes = await Promise.allSettled(
    (layer.sections ?? []).map(async ({ sourcecode }) => {
      const drawn = (await call(sourcecode, given)) as Feature[] | undefined
      // Some scripts style the places themselves.
      const restyled = Object.values(features).filter((place) => place.getStyle())
      // A set, as a script may both restyle a place and return it. Another section may have added
      // it already, and ol throws when a feature is added twice, hence the filter below.
      const shown = new Set([...restyled, ...(drawn ?? [])])
      for (const feature of shown) closeRings(feature)
      source.addFeatures([...shown].filter((feature) => !source.hasFeature(feature)))
    }),
  )
  // All sections have settled by now, so one that fails doesn't take away what the others drew.
  // Only the first error is passed on.
  const failed = outcomes.find((outcome) => outcome.status === 'rejected')
  if (failed) throw failed.reason
}

async function drawRule(rule: LayerRule, { map, reservation, signal }: LayerRun) {
  if (!reservation) return
  const { groupids } = useAuthkitStore()
  const { getCachedLocation } = useLocationInfoStore()
  // Each place gives a list of one entry or none, which flat() joins: if 4 passes and 7 is
  // refused, [[], [[7, 'refuses']]] becomes [[7, 'refuses']]. If a single run fails, the whole
  // rule fails and showObjections is not called.
  const marked = await Promise.all(
    [...map.places.keys()].map(async (id) => {
      const subject = { reservation, locations: [id], groupids }
      if (!getCachedLocation(id) || !applicableRules([rule], subject).length) return []
      const outcome = await runLayerRule(rule, id, reservation)
      return outcome === 'passes' ? [] : [[id, outcome] as const]
    }),
  )
  if (!signal.aborted) map.showObjections(layerKey(rule), new Map(marked.flat()))
}

/** The places as ol features by id, for the scripts. */
function placeFeatures(map: FloorPlan, { Feature, Point, Polygon }: typeof Pieces) {
  return Object.fromEntries(
    [...map.places.values()].map(({ id, corners, middle }) => [
      id,
      new Feature<Geometry>({
        geometry: corners.length ? new Polygon([corners]) : new Point(middle),
        locid: String(id),
        busy: map.occupied?.has(id) ? 1 : 0,
      }),
    ]),
  )
}

/** ol draws nothing of an open triangle, and scripts often leave it open. */
function closeRings(feature: Feature) {
  const geometry = feature.getGeometry()
  if (geometry?.getType() !== 'Polygon') return
  const polygon = geometry as Polygon
  const rings = polygon.getCoordinates()
  // Compares as text, since two equal coordinates are still different arrays. The ring 0,0 4,0 4,3
  // is open and gets another 0,0 at its end; an empty ring counts as closed.
  const isOpen = (ring: Coordinate[]) => String(ring[0]) !== String(ring.at(-1))
  if (rings.some(isOpen))
    polygon.setCoordinates(
      rings.map((ring) => (isOpen(ring) ? [...ring, ...ring.slice(0, 1)] : ring)),
    )
}

/** Runs a script that ends with its `resolve` or `reject`; only the first call counts. */
async function call(code: string, given: Record<string, unknown>) {
  let patience: ReturnType<typeof setTimeout> | undefined
  try {
    // The await matters: without it the finally block would clear the timer at once, and a silent
    // script would never be given up. An error thrown while the script starts rejects the promise
    // as well.
    return await new Promise<unknown>((resolve, reject) => {
      patience = setTimeout(() => reject(new Error('The script has gone silent')), PATIENCE)
      const scope = { resolve, reject, ...given }
      compileScript(code, Object.keys(scope))(...Object.values(scope))
    })
  } finally {
    clearTimeout(patience)
  }
}

function networkInfo(name = '') {
  return {
    // A getter, so that the message appears only when a script reads the token.
    get logintoken() {
      console.error(
        `Using the login token outside of a WebServicePromise is deprecated and will be removed in an upcoming version.\nLayer: ${name}.`,
      )
      return useAuthkitStore().token
    },
    HOSTDOMAIN: HOSTDOMAIN.value,
  }
}
