import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { RULE_TYPES } from '@/core/codes'
import type { SavedReservation } from '@/core/endpoints/reservationChanges'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { isAnswerLost, isLoginRequired } from '@/core/server/transport'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import type { AskAboutRule } from '@/scripts/ruleFailure'
import { runRules } from '@/scripts/runRules'
import { useRuleQuestion } from '@/scripts/useRuleQuestion'
import { Refusal, saveFailure, type SaveFailure } from '@/session/saveFailure'
import { tellingIfUndone } from '@/session/undone'
import { useToastStore } from '@/ui/toasts/toastStore'
import { reservationSaver } from './reservationSaver'
import { addSavedToast } from './tellSaved'

const FAILED = 'mobile.reservation.error'

export type DirectSave = ReturnType<typeof useDirectSave>

/** How a save ended: what was saved, refused by a rule, refused by the server, or given up. */
export type SaveEnd = SavedReservation | 'refused' | 'failed' | 'cancelled'

/**
 * Saves a reservation without the form: runs the administrators' rules, saves, shows a toast, and
 * never books twice. Place `DirectSaveDialogs` beside it.
 */
export function useDirectSave() {
  const { question, ask } = useRuleQuestion()
  const isRunning = ref(false)
  const failure = shallowRef<SaveFailure & { decide: (again: boolean) => void }>()
  const ended = new AbortController()
  onScopeDispose(() => {
    ended.abort()
    failure.value?.decide(false)
  })

  async function passes(reservation: ReservationOccurrence, asks: AskAboutRule) {
    for (const kind of [RULE_TYPES.INLINE, RULE_TYPES.SAVE]) {
      const end = await runRules(reservation, reservation.locations, [kind], asks, ended.signal)
      if (end === 'stopped') return false
    }
    return true
  }

  /** Whether the rules allow it, without showing dialogs. True if they can't be loaded. */
  async function isAllowed(reservation: ReservationOccurrence) {
    let isUnknown = false
    const mayGoOn = await passes(reservation, ({ reason, isOptional }) => {
      // Slow or unloadable rules aren't a refusal: the save runs them again.
      if (reason === 'silent') return 'proceed'
      isUnknown ||= reason === 'unread'
      return isOptional ? 'proceed' : 'stop'
    })
    return mayGoOn || isUnknown
  }

  /** Rules may change the reservation, so hand in a copy. */
  async function save(reservation: ReservationOccurrence): Promise<SaveEnd> {
    if (isRunning.value) return 'cancelled'
    isRunning.value = true
    try {
      return await tellingIfUndone(FAILED, () => judgeAndSend(reservation))
    } finally {
      isRunning.value = false
    }
  }

  async function judgeAndSend(reservation: ReservationOccurrence): Promise<SaveEnd> {
    let wasUnread = false
    const mayGoOn = await passes(reservation, (objection, signal) => {
      wasUnread = objection.reason === 'unread'
      // Optional rules don't interrupt the user with a dialog.
      return objection.isOptional ? 'proceed' : ask(objection, signal)
    })
    if (ended.signal.aborted) return 'cancelled'
    // Rules that couldn't be read have refused nothing.
    if (!mayGoOn) return wasUnread ? 'cancelled' : 'refused'
    return send(reservation)
  }

  async function send(reservation: ReservationOccurrence): Promise<SaveEnd> {
    const saver = reservationSaver()
    for (;;) {
      try {
        const [custompreparationtime, customcleanuptime] = await Promise.all([
          getMaxPreparationTime(reservation),
          getMaxCleanupTime(reservation),
        ])
        Object.assign(reservation, { custompreparationtime, customcleanuptime })
        return tell(await saver.save(reservation), reservation)
      } catch (error) {
        if (isLoginRequired(error)) return 'cancelled'
        console.error('Error saving reservation:', error)
        if (await mayTryAgain(error)) continue
        // The user gave up, but after a lost response the reservation may exist anyway.
        const lost = await saver.findLost(reservation).catch(() => undefined)
        if (lost) return tell(lost.saved, reservation)
        return isAnswerLost(error) || error instanceof Refusal ? 'cancelled' : 'failed'
      }
    }
  }

  function tell(saved: SavedReservation, { timezone }: ReservationOccurrence) {
    addSavedToast(saved, timezone)
    return saved
  }

  function mayTryAgain(error: unknown) {
    const texts = saveFailure(error, FAILED)
    if (ended.signal.aborted) {
      // Nobody would see the dialog any more.
      useToastStore().addMessage(`${texts.title}. ${texts.message}`)
      return false
    }
    return new Promise<boolean>((resolve) => {
      function decide(again: boolean) {
        failure.value = undefined
        resolve(again)
      }
      failure.value = { ...texts, decide }
    })
  }

  return proxyRefs({
    isAllowed,
    save,
    isRunning,
    /** A rule or retry dialog is waiting for the user. */
    isAsking: computed(() => !!question.value || !!failure.value),
    question,
    failure,
  })
}
