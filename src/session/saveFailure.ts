import { isOutcomeUnknown, type ServerError } from '@/core/server/transport'
import { failureMessage } from './failureMessage'
import { useIntlStore } from './intlStore'

/** A refusal raised by the client rather than the server. Its message is already translated. */
export class Refusal {
  constructor(
    readonly message: string,
    readonly texts: Partial<Omit<SaveFailure, 'message'>> = {},
  ) {}
}

export interface SaveFailure {
  title: string
  message: string
  /** The retry button's label, where "Retry" would mislead. */
  retryText?: string
  /** The close button's label, where "Cancel" would mislead. */
  closeText?: string
}

/**
 * The title and message for a failed save. `title` is the text key for a definite failure;
 * `unknown` holds the keys for when the response was lost and the outcome is unknown.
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
