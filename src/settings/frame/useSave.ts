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
  /** The key of the progress text. */
  progress?: string
  /** Show only the title of a definite failure, without its reason. */
  isReasonHidden?: boolean
  /** The text keys for a lost response, where the default wording ("saved") doesn't fit. */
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
 * Blocks the page while the action runs. A failure is shown under `title`, with a retry that uses
 * the same arguments. The promise resolves with whether it succeeded, and never rejects.
 */
export function useOperation<Args extends unknown[]>(
  title: string,
  action: (...args: Args) => unknown,
  { progress = 'common.updating', isReasonHidden = false, unknown }: Wording = {},
) {
  const { t } = useIntlStore()
  const operations = useOperationHandlerStore()

  /** The arguments of an attempt whose outcome is unknown, even if a retry fails. */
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
      // The session has ended: don't offer the retry to another user.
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
        // Only one failure is shown at a time. If it isn't this one, nobody can press its buttons.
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

/** Navigates to `to`: back if it is the previous history entry, else replacing the current one. */
export function useLeave() {
  const router = useRouter()
  let isGone = false
  onScopeDispose(() => (isGone = true))

  return async (to: RouteLocationRaw) => {
    // A save may reinitialise the application, which then navigates by itself.
    await nextTick()
    if (isGone) return
    const { state } = router.options.history
    if (state.back === router.resolve(to).fullPath) router.back()
    else await go(to, { replace: true })
  }
}
