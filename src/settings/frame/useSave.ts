import { nextTick, onScopeDispose } from 'vue'
import { useRouter, type RouteLocationRaw } from 'vue-router'
import { go } from '@/core/navigation'
import { isSame } from '@/core/records/recordCopy'
import { isOutcomeUnknown } from '@/core/server/transport'
import { useIntlStore } from '@/session/intlStore'
import { signedInPerson } from '@/session/onOtherPerson'
import { Refusal, saveFailure } from '@/session/saveFailure'
import { tellingIfUndone } from '@/session/undone'
import {
  LOADING_TYPES,
  useOperationHandlerStore,
  type OperationError,
} from '@/ui/operations/operationHandlerStore'

interface Wording {
  /** What people read while it runs. */
  progress?: string
  /** The title alone says what went wrong. */
  isReasonHidden?: boolean
  /** What is said when the answer got lost, where "saved" isn't the word. */
  unknown?: { title: string; message: string }
}

export const DELETING: Wording = {
  progress: 'common.deleting',
  unknown: {
    title: 'mobile.settings.delete-unknown',
    message: 'mobile.settings.delete-unknown-way-on',
  },
}

/**
 * Blocks the page while the action runs. A failure is told under the title, and can be tried again
 * with the same values. The promise resolves with whether it was done, and never rejects.
 */
export function useOperation<Args extends unknown[]>(
  title: string,
  action: (...args: Args) => unknown,
  { progress = 'common.updating', isReasonHidden = false, unknown }: Wording = {},
) {
  const { t } = useIntlStore()
  const operations = useOperationHandlerStore()

  /** The values of a try whose answer got lost. That a later try fails doesn't tell what became of it. */
  let unanswered: Args | undefined

  function titleFor(args: Args) {
    return isSame(unanswered, args) ? (unknown?.title ?? 'mobile.saving.unknown') : title
  }

  function describe(error: unknown, args: Args): { title: string; message?: string } {
    if (error instanceof Refusal) return saveFailure(error, title)
    if (isOutcomeUnknown(error)) unanswered = args
    const told = saveFailure(error, titleFor(args), unknown)
    return isReasonHidden && !isOutcomeUnknown(error) ? { title: told.title } : told
  }

  return async function run(...args: Args): Promise<boolean> {
    const person = signedInPerson()
    operations.startOperation(title, LOADING_TYPES.SPINNER, t(progress))
    try {
      await tellingIfUndone(titleFor(args), async () => action(...args))
      unanswered = undefined
      operations.successOperation(title)
      return true
    } catch (error) {
      console.error(error)
      // Nobody else may try it again.
      if (signedInPerson() !== person) return false
      const told = describe(error, args)
      return new Promise((resolve) => {
        const failure: OperationError = {
          title: told.title,
          errorObj: told.message && { message: told.message },
          buttons: [
            {
              typeStyle: 'secondary',
              buttonText: t('common.cancel'),
              action: () => resolve(false),
            },
            { buttonText: t('common.retry'), action: () => resolve(run(...args)) },
          ],
        }
        operations.failOperation(failure)
        // Only one failure is told at a time, and nobody will decide about this one.
        if (operations.error !== failure) resolve(false)
      })
    }
  }
}

/** Saves what a settings page has changed, and then leads back to the menu, or to another page. */
export function useSave<Args extends unknown[]>(
  title: string,
  save: (...args: Args) => unknown,
  {
    to = { name: 'authenticated.settings.index' },
    ...wording
  }: Wording & { to?: RouteLocationRaw } = {},
) {
  const run = useOperation(title, save, wording)
  const leave = useLeave()

  return async (...args: Args) => {
    if (await run(...args)) await leave(to)
  }
}

/** Opens the page that this one was opened from, without a way back to what is done with. */
export function useLeave() {
  const router = useRouter()
  let isGone = false
  onScopeDispose(() => (isGone = true))

  return async (to: RouteLocationRaw) => {
    // A save may start the whole application anew, which then chooses its page itself.
    await nextTick()
    if (isGone) return
    const { state } = router.options.history
    if (state.back === router.resolve(to).fullPath) router.back()
    else await go(to, { replace: true })
  }
}
