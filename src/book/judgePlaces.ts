import { toRaw } from 'vue'
import { RULE_TYPES } from '@/core/codes'
import { getRules, getRunnableLayers } from '@/core/endpoints/rules'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import type { AskAboutRule } from '@/scripts/ruleFailure'
import { runRules } from '@/scripts/runRules'
import { applicableRules } from '@/scripts/selectRules'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import type { Verdicts } from './searchMachine'

const RULE_LAYER = 2
/** The code of the place search in a layer's `platforms`. */
const PLATFORM = 2

/**
 * Runs the rules of the active map layers for the reservation at each place, and adds the results
 * to `verdicts`. Without such layers, it returns `verdicts` unchanged.
 */
export async function judgePlaces(
  ids: readonly number[],
  reservation: ReservationOccurrence,
  verdicts: Verdicts,
  ended: AbortSignal,
): Promise<Verdicts> {
  const rules = await activeLayerRules()
  if (!rules.length) return verdicts
  const { groupids } = useAuthkitStore()
  const added = await Promise.all(
    ids
      .filter((id) => !verdicts.has(id))
      .map(async (id): Promise<[number, boolean]> => {
        const own = applicableRules(rules, { reservation, locations: [id], groupids })
        // Usually no rule applies to the place, so skip copying the reservation.
        if (!own.length) return [id, true]
        const copy = copyReservation(toRaw(reservation))
        copy.locations = [id]
        return [id, (await runRules(copy, [id], () => own, refuse, ended)) === 'passed']
      }),
  )
  return new Map([...verdicts, ...added])
}

/** No dialog here: the rule runs again if the user chooses the place, and can ask then. */
const refuse: AskAboutRule = () => 'stop'

async function activeLayerRules() {
  const [layers, rules] = await Promise.all([getRunnableLayers(), getRules()])
  if (!layers || !rules) throw new Error('The layers could not be read')
  const { isFindAColleaguesEnabled } = useFeatureFlagsStore()
  const active = layers.filter(
    ({ guid, layertype, enabled, visible, platforms }) =>
      layertype === RULE_LAYER &&
      enabled &&
      visible &&
      platforms?.includes(PLATFORM) &&
      (isFindAColleaguesEnabled || guid !== 'find-a-colleague'),
  )
  const ids = new Set(active.map(({ sourceid }) => Number(sourceid)))
  return rules.filter(
    ({ id, ruletype, optional }) => ids.has(id) && ruletype === RULE_TYPES.INLINE && !optional,
  )
}
