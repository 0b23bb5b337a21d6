/*
 * Produces a shallow ref with a card that display rules may alter. When the plain card or the
 * draft rules change, the watcher copies the card and shows the copy. It then prepares the draft
 * rules, followed by the applicable stored ones, and judges them in turn. An objection goes to
 * `ask`, and the answer 'stop' ends the run through `onStop`. Each run has its own abort signal,
 * so an outdated run gives up after an await.
 */
import { reactive, shallowRef, watch } from 'vue'
import { RULE_TYPES } from '@/core/codes'
import { getRules } from '@/core/endpoints/rules'
import { fetchCode } from '@/core/fetchCode'
import type { Rule } from '@/core/records/administratorScript'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { failureOf, type AskAboutRule } from '@/scripts/ruleFailure'
import { applicableRules, rulesOfKinds } from '@/scripts/selectRules'
import type { CardData } from './cardData'

interface Ruled {
  reservation: () => ReservationOccurrence
  /** The card before rules run. */
  card: () => CardData | null
  /** Run first, without checking whether they apply to the reservation. */
  draftRules: () => readonly Rule[]
  ask: AskAboutRule
  onStop: () => void
}

/** The card after the administrators' display rules. They get a copy of the reservation. */
export function useRuledCard({ reservation, card, draftRules, ask, onStop }: Ruled) {
  const ruled = shallowRef<CardData | null>(null)

  // Only these two sources start a new run. A change that shows in `reservation()` alone doesn't.
  watch(
    [card, draftRules],
    async (_, __, onCleanup) => {
      const run = new AbortController()
      onCleanup(() => run.abort())
      const { signal } = run
      const given = card()
      // Without a card, `ruled` keeps its last value.
      if (!given) return
      // The ref is shallow, so the copy itself must be reactive for a rule's change to a single
      // field to show.
      const changing = reactive({ ...given })
      const subject = {
        reservation: reservation(),
        locations: reservation().locations,
        groupids: useAuthkitStore().groupids,
      }
      const all = (await getRules()) ?? []
      if (signal.aborted) return
      ruled.value = changing
      const displayRules = rulesOfKinds(all, [RULE_TYPES.DISPLAY], subject.reservation)
      const applicable = applicableRules(displayRules, subject)
      const rules = [...draftRules(), ...applicable]
      // Leaving here spares the download of the script code when there is nothing to run.
      if (!rules.length) return
      const scripts = await fetchCode(() => import('@/scripts/prepareRules')).catch(console.error)
      if (signal.aborted || !scripts) return
      const prepared = await scripts.prepareRules({
        rules,
        reservation: copyReservation(reservation()),
        locations: subject.locations,
        card: changing,
      })
      for (const { rule, judge } of prepared) {
        if (signal.aborted) return
        const objection = await judge()
        if (signal.aborted) return
        if (objection && (await ask(failureOf(rule, objection), signal)) === 'stop') return onStop()
      }
    },
    { immediate: true },
  )
  return ruled
}
