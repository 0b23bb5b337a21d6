import { isOutcomeUnknown, type ServerError } from '@/core/server/transport'
import { failureMessage } from './failureMessage'
import { useIntlStore } from './intlStore'

/** The client's own "no": something can't be done, or wasn't. In the person's language already. */
export class Refusal {
  constructor(
    readonly message: string,
    readonly texts: Partial<Omit<SaveFailure, 'message'>> = {},
  ) {}
}

export interface SaveFailure {
  title: string
  message: string
  /** For the button that tries again, where "Retry" would mislead. */
  retryText?: string
  /** The same for "Cancel". */
  closeText?: string
}

/**
 * What people are told of a failed change; `title` is the key for one that surely has failed,
 * `unknown` has the keys for one whose answer got lost.
 */
export function saveFailure(
  error: unknown,
  title: string,
  unknown = { title: 'mobile.saving.unknown', message: 'mobile.saving.unknown-way-on' },
): SaveFailure {
  const { t } = useIntlStore()
  if (error instanceof Refusal) return { title: t(title), message: error.message, ...error.texts }
  if (!isOutcomeUnknown(error)) return { title: t(title), message: failureMessage(error) }
  const { message, keyMap } = error as ServerError
  const hasServersWords = !(error instanceof Error) && (message || keyMap)
  return {
    title: t(unknown.title),
    message: hasServersWords ? failureMessage(error) : t(unknown.message),
  }
}
