import { getChatDefinition } from '@/core/endpoints/chats'
import type { ChatChart, ChatChartState } from '@/core/records/chat'

const SYNC = 'syncContext'

/** Loads a chat's definition. `chart` is undefined if it is missing or not valid JSON. */
export async function readChart(chatId?: string, instanceId?: string | null) {
  const { statechart, ...definition } = await getChatDefinition(chatId, instanceId)
  return { ...definition, chart: statechart ? parseChart(statechart) : undefined }
}

function parseChart(text: string) {
  try {
    return prepareChart(JSON.parse(text) as ChatChart)
  } catch (error) {
    console.error('Invalid JSON chat definition', error)
    return undefined
  }
}

/**
 * Moves "syncContext" from a step's exit to the entry of its successors. Exit actions run before
 * the transition has stored the answer, so they would save without it.
 */
export function prepareChart(chart: ChatChart): ChatChart {
  const { states } = chart
  for (const state of Object.values(states)) {
    const exit = listOf(state.exit)
    const place = exit.indexOf(SYNC)
    setActions(state, 'exit', place < 0 ? exit : exit.toSpliced(place, 1))
    if (place < 0) continue
    for (const transition of Object.values(state.on ?? {}).flat()) {
      const next = states[targetOf(transition)]
      if (!next) continue
      const entry = listOf(next.entry)
      setActions(next, 'entry', entry.includes(SYNC) ? entry : [SYNC, ...entry])
    }
  }
  return { ...chart, predictableActionArguments: true }
}

function listOf(actions: unknown): unknown[] {
  if (Array.isArray(actions)) return actions
  return typeof actions === 'string' ? [actions] : []
}

function setActions(state: ChatChartState, when: 'entry' | 'exit', actions: unknown[]) {
  if (actions.length) state[when] = actions.length === 1 ? actions[0] : actions
  else delete state[when]
}

function targetOf(transition: unknown) {
  const { target } = (transition ?? {}) as { target?: unknown }
  return typeof target === 'string' ? target : ''
}
