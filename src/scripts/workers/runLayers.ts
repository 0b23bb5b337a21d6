import type { ReportDefinition } from '@/core/records/administratorScript'
import type { ChatBridge } from './chatBridge'
import { layerParameters } from './layerParameters'
import { runWorkerScript } from './runWorkerScript'

interface LayerRun {
  /** Creates a worker's chat bridge. `onLaunch` is called when the worker has opened a chat. */
  chatFor: (onLaunch: () => void) => ChatBridge
  signal: AbortSignal
}

/**
 * Runs the layers one after another, each in workers. A failure doesn't stop the others. Once a
 * script has opened a chat, no further layer runs, unless one of the sections of the same layer
 * returns `{ continue: true }`.
 */
export async function runLayers(
  layers: readonly Partial<ReportDefinition>[],
  { chatFor, signal }: LayerRun,
) {
  let isStopped = false

  function run(code: string, values?: Record<string, unknown>) {
    return runWorkerScript({ code, values, chat: chatFor(() => (isStopped = true)), signal })
  }

  /** Stays quiet after an abort, which makes the running scripts reject. */
  function warn(...message: unknown[]) {
    if (!signal.aborted) console.warn(...message)
  }

  async function runLayer({
    name,
    dataloadercode = '',
    parameters,
    sections,
  }: Partial<ReportDefinition>) {
    const layer_params = await layerParameters(parameters ?? [], signal).catch(
      (reason: unknown) => {
        warn('Error getting layer parameters', name, reason)
        return {}
      },
    )
    let data: unknown
    try {
      data = (await run(dataloadercode)) || null
    } catch (reason) {
      return warn('Rejected loading layer data', name, reason)
    }
    const outcomes = await Promise.allSettled(
      (sections ?? []).map(async ({ sourcecode }) => run(sourcecode, { data, layer_params })),
    )
    for (const outcome of outcomes) {
      if (outcome.status === 'rejected') {
        warn('Error loading layer section', name, outcome.reason)
      } else if (wantsMore(outcome.value)) isStopped = false
    }
  }

  for (const layer of layers.toSorted((a, b) => (a.execorder ?? 0) - (b.execorder ?? 0))) {
    if (signal.aborted) return
    const obstacle = isStopped ? '(stopped)' : !layer.dataloadercode && '(no dataloader)'
    if (obstacle) console.log('Skipping layer', layer.name, obstacle)
    else await runLayer(layer)
  }
}

function wantsMore(result: unknown) {
  return typeof result === 'object' && !!result && 'continue' in result && result.continue === true
}
