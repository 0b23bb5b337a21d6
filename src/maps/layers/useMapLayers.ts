import { onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { fetchCode } from '@/core/fetchCode'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { LayerReport, LayerRule } from '@/scripts/workers/getLayers'
import type { FloorPlan } from '../FloorPlan'
import type { Objection } from './objections'

/** How long people are shown that the layers are at work, in milliseconds: one may stay silent. */
const PATIENCE = 10_000

interface Wanted {
  runnableLayers: readonly (LayerReport | LayerRule)[]
  layerData: Readonly<Record<string, unknown>>
  reservation?: ReservationOccurrence
}

/**
 * Runs administrators' layers on a map, and again when something changes that they may ask about.
 * Answers whether somebody waits for them, and what rules among them have against any place.
 */
export function useMapLayers(
  /** A new object for each plan. */
  shown: () => { map: FloorPlan } | undefined,
  wanted: Readonly<Wanted>,
  /** Whatever else they depend on. */
  also: () => unknown,
) {
  const isRunning = ref(false)
  const objections = shallowRef<ReadonlySet<Objection>>(new Set())
  let pass = new AbortController()
  let patience: ReturnType<typeof setTimeout> | undefined

  watch(
    [
      shown,
      () => wanted.runnableLayers,
      () => wanted.layerData,
      () => wanted.reservation?.startdate.getTime(),
      () => wanted.reservation?.enddate.getTime(),
      also,
    ],
    run,
    { flush: 'post' },
  )
  // Not for a run that time has brought about: nobody waits for that one.
  watch(
    [shown, () => wanted.runnableLayers],
    ([now, layers]) => {
      clearTimeout(patience)
      isRunning.value = !!now && layers.length > 0
      patience = setTimeout(() => (isRunning.value = false), PATIENCE)
    },
    { flush: 'post' },
  )
  onBeforeUnmount(() => {
    clearTimeout(patience)
    pass.abort()
  })

  /** The newest pass wins: a former one draws nothing more. */
  async function run() {
    pass.abort()
    pass = new AbortController()
    const { signal } = pass
    const { runnableLayers: layers, layerData, reservation } = wanted
    const map = shown()?.map
    if (!layers.length) {
      map?.keepLayers([])
      objections.value = new Set()
    }
    if (!map || !layers.length) return
    try {
      const { runMapLayers } = await fetchCode(() => import('./runMapLayers'))
      if (!signal.aborted) await runMapLayers({ map, layers, layerData, reservation, signal })
    } catch (error) {
      console.warn('The map layers could not run', error)
    } finally {
      if (!signal.aborted) {
        isRunning.value = false
        objections.value = map.objectionKinds
      }
    }
  }

  return { isRunning, objections }
}
