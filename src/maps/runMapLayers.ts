/*
 * Runs the scripts of reports and the rules for reservations over the places of a map, all layers
 * at once and each failing by itself. A report first gathers parameters and data, which its
 * sections then turn into features; a rule is tried on the places one by one and marks those where
 * it doesn't pass. The signal is checked after the waiting and before the map is changed, so an
 * outdated pass draws nothing.
 */
import type Feature from 'ol/Feature.js'
import { convertASPNETtoDate, convertDateToASPNET } from '@/core/dates/dates'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { compileScript } from '@/scripts/compileScript'
import { WebServicePromise } from '@/scripts/model/WebServicePromise'
import { runLayerRule } from '@/scripts/runLayerRule'
import { applicableRules } from '@/scripts/selectRules'
import type { LayerReport, LayerRule } from '@/scripts/workers/getLayers'
import { layerParameters } from '@/scripts/workers/layerParameters'
import { useAuthkitStore } from '@/session/authkitStore'
import type { FloorPlan } from './FloorPlan'

/** How long a script may take, in milliseconds. */
const PATIENCE = 60_000

interface Pass {
  map: FloorPlan
  layers: readonly (LayerReport | LayerRule)[]
  /** By the guid of a report: what it shows in place of what its loader would bring. */
  layerData: Readonly<Record<string, unknown>>
  /**
   * Without it, rules are skipped, while reports still run.
   */
  reservation?: ReservationOccurrence
  /** Once it is aborted, nothing more is drawn. */
  signal: AbortSignal
}

/** Lets administrators' layers draw on a map. What fails keeps its former drawing, and harms no other. */
export async function runMapLayers({ layers, ...pass }: Pass) {
  // Runs before any waiting, with the keys of all layers in this pass, so the map knows at once
  // which drawings still belong to it.
  pass.map.keepLayers(layers.map(layerKey))
  const outcomes = await Promise.allSettled(
    layers.map((layer) => (isReport(layer) ? drawReport(layer, pass) : drawRule(layer, pass))),
  )
  // Failures of an outdated pass are not worth a warning.
  if (pass.signal.aborted) return
  for (const outcome of outcomes)
    if (outcome.status === 'rejected') console.warn('A map layer failed', outcome.reason)
}

/**
 * Only reports carry loader code, so the presence of the key decides, even if its value is empty.
 */
function isReport(layer: LayerReport | LayerRule): layer is LayerReport {
  return 'dataloadercode' in layer
}

/** Under which a layer's drawing is kept. */
function layerKey(layer: LayerReport | LayerRule) {
  return String(isReport(layer) ? layer.guid : layer.id)
}

type LayerRun = Omit<Pass, 'layers'>

async function drawReport(layer: LayerReport, { map, layerData, reservation, signal }: LayerRun) {
  const { guid = '', dataloadercode = '', parameters = [], sections = [] } = layer
  // Parameters without a default value are left out, so scripts don't find them in
  // `parameters_data`.
  const parameters_data = await layerParameters(
    parameters.filter(({ defaultvalue }) => defaultvalue),
    signal,
    reservation,
  )
  // Sorted as numbers, since the default order compares text and would put 10 before 2.
  const locations_data = [...map.places.keys()]
    .toSorted((a, b) => a - b)
    .map(useLocationInfoStore().getCachedLocation)
  // Data given for this guid replaces the loader, which then doesn't run at all.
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
  const { ol } = await import('./olPieces')
  if (signal.aborted) return

  // Cleared only now that the data is there: if the loader fails or times out, the former drawing
  // stays.
  map.clearLayer(guid)
  const features = Object.fromEntries(map.places)
  const given = { dataloader_data, parameters_data, locations_data, ol, features }
  const outcomes = await Promise.allSettled(
    sections.map(async ({ sourcecode }) => {
      // A section may resolve with nothing, which counts as no features.
      const drawn = (await call(sourcecode, given)) as Feature[] | undefined
      if (!signal.aborted) map.addToLayer(guid, drawn ?? [])
    }),
  )
  // The other sections have finished and drawn by now. Throwing the first failure lets the caller
  // log it with this layer's outcome.
  const failed = outcomes.find((outcome) => outcome.status === 'rejected')
  if (failed) throw failed.reason
}

async function drawRule(rule: LayerRule, { map, reservation, signal }: LayerRun) {
  if (!reservation) return
  const { groupids } = useAuthkitStore()
  const { getCachedLocation } = useLocationInfoStore()
  // One rejected place rejects the whole rule, so its former marks stay instead of being replaced
  // by incomplete ones.
  const marked = await Promise.all(
    [...map.places.keys()].map(async (id) => {
      // Each place is judged as if it were the only one reserved.
      const subject = { ruleType: rule.ruletype, reservation, locations: [id], groupids }
      if (!getCachedLocation(id) || !applicableRules([rule], subject).length) return []
      const outcome = await runLayerRule(rule, id, reservation)
      return outcome === 'passes' ? [] : { id, outcome }
    }),
  )
  // Places that pass gave an empty list and vanish in `flat`; if all pass, an empty list is set.
  if (!signal.aborted) map.setObjections(layerKey(rule), marked.flat())
}

/** Runs a script that ends with its `resolve` or `reject`; only the first call counts. */
async function call(code: string, given: Record<string, unknown>) {
  let patience: ReturnType<typeof setTimeout> | undefined
  try {
    return await new Promise<unknown>((resolve, reject) => {
      // This ends the waiting, not the script: whatever it resolves with later is ignored.
      patience = setTimeout(() => reject(new Error('The script has gone silent')), PATIENCE)
      const scope = { resolve, reject, ...given }
      // The names and values come from the same object, so they line up as parameters and
      // arguments. An error thrown right here rejects the promise too.
      compileScript(code, Object.keys(scope))(...Object.values(scope))
    })
  } finally {
    clearTimeout(patience)
  }
}

function networkInfo(name = '') {
  return {
    // A getter, so that the message appears only when a script reads the token. Spreading this
    // object would trigger it.
    get logintoken() {
      console.error(
        `Using the login token outside of a WebServicePromise is deprecated and will be removed in an upcoming version.\nLayer: ${name}.`,
      )
      return useAuthkitStore().token
    },
    HOSTDOMAIN: HOSTDOMAIN.value,
  }
}
