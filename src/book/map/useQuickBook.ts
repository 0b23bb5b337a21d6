import { useMachine } from '@xstate/vue'
import { computed, onScopeDispose, proxyRefs, watch } from 'vue'
import { fromPromise } from 'xstate'
import { RULE_TYPES } from '@/core/codes'
import type { SavedReservation } from '@/core/endpoints/reservationChanges'
import { go } from '@/core/navigation'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { storedLaunchPage } from '@/profile/launchPage'
import { reservationSaver } from '@/saving/reservationSaver'
import { tellSaved } from '@/saving/tellSaved'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import type { AskAboutRule } from '@/scripts/ruleFailure'
import { runRules } from '@/scripts/runRules'
import { useRuleQuestion } from '@/scripts/useRuleQuestion'
import { useIntlStore } from '@/session/intlStore'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import type { Booking } from '../useBooking'
import { quickBookMachine } from './quickBookMachine'

const SAVING = 'quick-book'

/** Books one place at the time that is searched for, and nothing else: make a new one for another. */
export function useQuickBook(booking: Booking, locationId: number) {
  const { t } = useIntlStore()
  const operations = useOperationHandlerStore()
  const { question, ask } = useRuleQuestion()
  const saver = reservationSaver()
  /** What the rules have agreed to. */
  let agreed: ReservationOccurrence | undefined

  async function runBoth(asks: AskAboutRule, signal: AbortSignal) {
    // Rules may change it, so each run begins anew with what is searched for now.
    const reservation = booking.reservationAt([locationId])
    for (const kind of [RULE_TYPES.INLINE, RULE_TYPES.SAVE]) {
      const end = await runRules(reservation, [locationId], [kind], asks, signal)
      if (end === 'stopped') return false
    }
    agreed = reservation
    return true
  }

  async function check(signal: AbortSignal) {
    let isUnknown = false
    const mayGoOn = await runBoth(({ reason, isOptional }) => {
      // Not a word against the place: a press asks again.
      if (reason === 'silent') return 'proceed'
      isUnknown ||= reason === 'unread'
      return isOptional ? 'proceed' : 'stop'
    }, signal)
    return mayGoOn || isUnknown
  }

  /** Nobody is interrupted for what is only a word of advice. */
  const tellRefusals: AskAboutRule = (failure, signal) =>
    failure.isOptional ? 'proceed' : ask(failure, signal)

  async function saveAgreed() {
    if (!agreed) return
    const [custompreparationtime, customcleanuptime] = await Promise.all([
      getMaxPreparationTime(agreed),
      getMaxCleanupTime(agreed),
    ])
    Object.assign(agreed, { custompreparationtime, customcleanuptime })
    leave(await saver.save(agreed), agreed)
  }

  /** Whoever gives up after a lost answer may have the place all the same. */
  async function takeUpLost() {
    if (!agreed) return
    const lost = await saver.findLost(agreed)
    if (lost) leave(lost.saved, agreed)
  }

  function leave(saved: SavedReservation, { timezone, utcstartdate }: ReservationOccurrence) {
    tellSaved(saved, timezone, utcstartdate)
    // It is booked, whatever becomes of the way on.
    void go({ name: storedLaunchPage() ?? 'authenticated.agenda' }, { replace: true }).catch(
      console.error,
    )
  }

  const { snapshot, send } = useMachine(
    quickBookMachine.provide({
      actors: {
        check: fromPromise(({ signal }) => check(signal)),
        judge: fromPromise(({ signal }) => runBoth(tellRefusals, signal)),
        save: fromPromise(saveAgreed),
      },
    }),
  )

  const isBooking = computed(() => ['judging', 'saving'].includes(snapshot.value.value))
  // The question of a rule must not lie under it.
  watch(
    () => isBooking.value && !question.value,
    (isBlocked) => {
      if (isBlocked) operations.startOperation(SAVING, 'spinner')
      else operations.successOperation(SAVING)
    },
  )
  onScopeDispose(() => operations.successOperation(SAVING))

  watch(
    () => snapshot.value.matches('failed'),
    (hasFailed) => {
      if (!hasFailed) return
      operations.failOperation({
        title: t('mobile.reservation.error'),
        errorObj: snapshot.value.context.failure,
        buttons: [
          {
            typeStyle: 'secondary',
            buttonText: t('common.cancel'),
            action() {
              send({ type: 'CANCEL' })
              takeUpLost().catch(console.error)
            },
          },
          { buttonText: t('common.retry'), action: () => send({ type: 'RETRY' }) },
        ],
      })
    },
  )

  return proxyRefs({
    question,
    isBusy: computed(() => snapshot.value.matches('checking') || isBooking.value),
    isRefused: computed(() => snapshot.value.matches('refused')),
    canBook: computed(() => snapshot.value.matches('ready')),
    book: () => send({ type: 'BOOK' }),
  })
}
