import { reactive, shallowRef, watch } from 'vue'
import { RULE_TYPES } from '@/core/codes'
import { useInternalApiStore } from '@/core/internalApiStore'
import type { Rule } from '@/core/records/administratorScript'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { useAuthkitStore } from '@/session/authkitStore'
import { copyReservation } from '@/scripts/copyReservation'
import { applicableRules, rulesOfType } from '@/scripts/selectRules'
import type { ScriptFailure } from '@/scripts/startRules'
import type { CardData } from './cardData'

interface Ruled {
  reservation: () => ReservationOccurrence
  /** What the card says without rules. */
  card: () => CardData | null
  /** Rules that come first, whatever they are about. */
  draftRules: () => readonly Rule[]
  onFail: (failure: ScriptFailure) => void
}

/** The card as the administrators' rules make it. They see a copy of the reservation. */
export function useRuledCard({ reservation, card, draftRules, onFail }: Ruled) {
  const ruled = shallowRef<CardData | null>(null)

  watch(
    [card, draftRules],
    async (_, __, onCleanup) => {
      const run = new AbortController()
      onCleanup(() => run.abort())
      const { signal } = run
      const given = card()
      if (!given) return
      const changing = reactive({ ...given })
      const subject = {
        ruleType: RULE_TYPES.DISPLAY,
        reservation: reservation(),
        locations: reservation().locations,
        groupids: useAuthkitStore().groupids,
      }
      // Without the rules the card is still worth seeing.
      const all = (await useInternalApiStore().getRules().catch(console.error)) ?? []
      if (signal.aborted) return
      ruled.value = changing
      const rules = [...draftRules(), ...applicableRules(rulesOfType(all, subject), subject)]
      if (!rules.length) return
      const { startRules } = await import('@/scripts/startRules')
      if (signal.aborted) return
      await startRules({
        rules,
        reservation: copyReservation(reservation()),
        locations: subject.locations,
        card: changing,
        signal,
        onFail,
      })
    },
    { immediate: true },
  )
  return ruled
}
