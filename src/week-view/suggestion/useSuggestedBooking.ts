/*
 * Takes a reservation through the rules and then saves it, with `state` guarding the steps. `book`
 * starts only from 'ready', so a second click during or after a booking does nothing. `judged`
 * hands the copy the rules have worked on from `book` to `save`, which lets `retry` save again
 * without running the rules or asking the user once more.
 */
import { onScopeDispose, ref } from 'vue'
import { ATTENDEE_LOCATION, RULE_TYPES } from '@/core/codes'
import { Attendee } from '@/core/records/people/attendee'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserstatusStore } from '@/people/userstatusStore'
import { reservationSaver } from '@/saving/reservationSaver'
import { addSavedToast } from '@/saving/tellSaved'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import type { AskAboutRule } from '@/scripts/ruleFailure'
import { runRules } from '@/scripts/runRules'
import { useRuleQuestion } from '@/scripts/useRuleQuestion'
import { failureMessage } from '@/session/failureMessage'

/** Books a ready-made reservation, once. */
export function useSuggestedBooking(onBooked: () => unknown) {
  const state = ref<'ready' | 'judging' | 'saving' | 'failed' | 'refused' | 'booked'>('ready')
  const failure = ref('')
  const { question, ask } = useRuleQuestion()
  const ended = new AbortController()
  // Leaving the scope aborts the rules, and `book` then stops before saving.
  onScopeDispose(() => ended.abort())
  const saver = reservationSaver()
  /** As the rules have left it. */
  let judged: ReservationOccurrence | undefined

  // Optional objections are passed over without a question; the user is asked only about mandatory
  // ones.
  const askAboutMandatory: AskAboutRule = (objection, signal) =>
    objection.isOptional ? 'proceed' : ask(objection, signal)

  async function book(reservation: ReservationOccurrence) {
    if (state.value !== 'ready') return
    state.value = 'judging'
    judged = copyReservation(reservation)
    const kinds = [RULE_TYPES.INLINE, RULE_TYPES.SAVE]
    let wasUnread = false
    const outcome = await runRules(
      judged,
      judged.locations,
      kinds,
      (objection, signal) => {
        // Overwritten by each objection, so the last one decides whether `book` returns to 'ready'
        // and can be tried again.
        wasUnread = objection.reason === 'unread'
        return askAboutMandatory(objection, signal)
      },
      ended.signal,
    )
    if (ended.signal.aborted) return
    if (outcome === 'passed') await save()
    // Rules that couldn't be read have refused nothing.
    else state.value = wasUnread ? 'ready' : 'refused'
  }

  async function save() {
    if (!judged) return
    state.value = 'saving'
    try {
      // Done after the rules, so every attendee is saved as physically present, whatever location
      // the rules have left.
      judged.attendees = judged.attendees.map(
        (attendee) => new Attendee({ ...attendee, physicallocation: ATTENDEE_LOCATION.PHYSICAL }),
      )
      const saved = await saver.save(judged)
      state.value = 'booked'
      addSavedToast(saved, judged.timezone)
      // Not awaited: if refreshing the cache fails, that is only logged and the booking stands.
      useUserstatusStore().updateCacheForReservation(saved).catch(console.error)
      onBooked()
    } catch (error) {
      console.error('Error saving reservation:', error)
      failure.value = failureMessage(error)
      state.value = 'failed'
    }
  }

  return { state, failure, question, book, retry: save, giveUp: () => (state.value = 'refused') }
}
