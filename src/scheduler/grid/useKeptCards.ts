import { effectScope, onScopeDispose, shallowRef, type Ref } from 'vue'
import type { CardData } from '@/calendar-cards/cardData'
import { useDefaultCard } from '@/calendar-cards/useDefaultCard'
import { useRuledCard } from '@/calendar-cards/useRuledCard'
import { RULE_TYPES } from '@/core/codes'
import { getRules } from '@/core/endpoints/rules'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { passOverOptional } from '@/scripts/ruleFailure'

/**
 * Caches card data, so that display rules run once per reservation, not each time it scrolls into
 * view.
 */
export function useKeptCards() {
  const scope = effectScope()
  const cards = new Map<ReservationOccurrence, { card: Ref<CardData | null>; stop: () => void }>()

  // Without display rules, the usual case, cards skip the asynchronous rule run and render a frame
  // earlier.
  const hasRules = shallowRef<boolean>()
  void getRules().then((rules) => {
    hasRules.value = !!rules?.some(({ ruletype }) => ruletype === RULE_TYPES.DISPLAY)
  })

  /** Undefined until the rules are loaded. */
  function cardOf(reservation: ReservationOccurrence) {
    if (hasRules.value === undefined) return undefined
    const known = cards.get(reservation)
    if (known) return known.card
    const own = scope.run(() => effectScope())
    const card = own?.run(() => {
      const usual = useDefaultCard(() => reservation)
      if (!hasRules.value) return usual
      return useRuledCard({
        reservation: () => reservation,
        card: () => usual.value,
        draftRules: () => [],
        ask: passOverOptional,
        onStop: () => {},
      })
    })
    if (!own || !card) return undefined
    cards.set(reservation, { card, stop: () => own.stop() })
    return card
  }

  /** Drops the cached cards of all other reservations. */
  function keepOnly(reservations: readonly ReservationOccurrence[]) {
    const listed = new Set(reservations)
    for (const [reservation, { stop }] of cards) {
      if (listed.has(reservation)) continue
      stop()
      cards.delete(reservation)
    }
  }
  onScopeDispose(() => scope.stop())

  return { cardOf, keepOnly }
}
