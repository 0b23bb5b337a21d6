import { onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { fetchCode } from '@/core/fetchCode'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { LayerReport, LayerRule } from '@/scripts/workers/getLayers'
import type { FloorPlan } from '../FloorPlan'
import type { Objection } from './objections'

/** The longest that the spinner shows, in milliseconds: a script may never finish. */
const PATIENCE = 10_000

interface Wanted {
  runnableLayers: readonly (LayerReport | LayerRule)[]
  layerData: Readonly<Record<string, unknown>>
  reservation?: ReservationOccurrence
}

/**
 * Runs administrators' layers on a map, and reruns them when their inputs change. Returns whether
 * to show a spinner, and the kinds of objection that rule layers have raised.
 */
export function useMapLayers(
  /** A new object for each plan. */
  shown: () => { map: FloorPlan } | undefined,
  wanted: Readonly<Wanted>,
  /** A further dependency that triggers a rerun. */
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
  // Show the spinner only for a new plan or new layers, not for background reruns.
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

  /** Aborts the previous run, which then draws nothing more. */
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
