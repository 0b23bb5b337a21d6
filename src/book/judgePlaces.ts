import { toRaw } from 'vue'
import { RULE_TYPES } from '@/core/codes'
import { getRunnableLayers } from '@/core/endpoints/rules'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { copyReservation } from '@/scripts/copyReservation'
import type { AskAboutRule } from '@/scripts/ruleFailure'
import { runRules } from '@/scripts/runRules'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import type { Verdicts } from './searchMachine'

const RULE_LAYER = 2
/** The search for places, as layers name the pages that they are for. */
const PLATFORM = 2

/**
 * Asks the rules of the active map layers whether the reservation could be at each of the places,
 * and adds what they say to the verdicts. Without such layers there are none.
 */
export async function judgePlaces(
  ids: readonly number[],
  reservation: ReservationOccurrence,
  verdicts: Verdicts,
  ended: AbortSignal,
): Promise<Verdicts> {
  const rules = await activeLayerRules()
  if (!rules.size) return verdicts
  const added = await Promise.all(
    ids
      .filter((id) => !verdicts.has(id))
      .map(async (id): Promise<[number, boolean]> => {
        const copy = copyReservation(toRaw(reservation))
        copy.locations = [id]
        const isMeant = ({
          ruletype,
          id,
          optional,
        }: {
          ruletype: number
          id: number
          optional?: boolean
        }) => ruletype === RULE_TYPES.INLINE && rules.has(id) && !optional
        const outcome = await runRules(copy, [id], (all) => all.filter(isMeant), decide, ended)
        return [id, outcome === 'passed']
      }),
  )
  return new Map([...verdicts, ...added])
}

/** Whoever chooses the place meets a silent rule again, and can decide about it then. */
const decide: AskAboutRule = ({ reason, text }) => {
  if (reason === 'unread') throw new Error(text)
  return 'stop'
}

async function activeLayerRules() {
  const layers = await getRunnableLayers()
  if (!layers) throw new Error('The layers could not be read')
  const { isFindAColleaguesEnabled } = useFeatureFlagsStore()
  const active = layers.filter(
    ({ guid, layertype, enabled, visible, platforms }) =>
      layertype === RULE_LAYER &&
      enabled &&
      visible &&
      platforms?.includes(PLATFORM) &&
      (isFindAColleaguesEnabled || guid !== 'find-a-colleague'),
  )
  return new Set(active.map(({ sourceid }) => Number(sourceid)))
}
