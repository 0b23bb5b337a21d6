import { onBeforeUnmount, ref, watch } from 'vue'
import { fetchCode } from '@/core/fetchCode'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { LayerReport, LayerRule } from '@/scripts/workers/getLayers'
import type { FloorPlan } from '../FloorPlan'

interface Wanted {
  runnableLayers: readonly (LayerReport | LayerRule)[]
  layerData: Readonly<Record<string, unknown>>
  reservation?: ReservationOccurrence
}

/**
 * Runs administrators' layers on a map, and again when something changes that they may ask about.
 * Answers whether they are at work.
 */
export function useMapLayers(
  /** A new object for each plan. */
  shown: () => { map: FloorPlan } | undefined,
  wanted: Readonly<Wanted>,
  /** Whatever else they depend on. */
  also: () => unknown,
) {
  const isRunning = ref(false)
  let pass = new AbortController()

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
  onBeforeUnmount(() => pass.abort())

  /** The newest pass wins: a former one draws nothing more. */
  async function run() {
    pass.abort()
    pass = new AbortController()
    const { signal } = pass
    const { runnableLayers: layers, layerData, reservation } = wanted
    const map = shown()?.map
    if (!layers.length) map?.keepLayers([])
    isRunning.value = !!map && layers.length > 0
    if (!map || !isRunning.value) return
    try {
      const { runMapLayers } = await fetchCode(() => import('./runMapLayers'))
      if (!signal.aborted) await runMapLayers({ map, layers, layerData, reservation, signal })
    } catch (error) {
      console.warn('The map layers could not run', error)
    } finally {
      if (!signal.aborted) isRunning.value = false
    }
  }

  return isRunning
}
