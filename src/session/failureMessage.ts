import { isOutcomeUnknown, type ServerError } from '@/core/server/transport'
import { useIntlStore } from './intlStore'

/**
 * The user-facing message for a failed request: the server's message, a general one if there was no
 * usable response, or the text of the key `unknown` for a refusal without a message.
 */
export function failureMessage(failure: unknown, unknown = 'login.opening-fail-message'): string {
  if (!failure) return ''
  const { message, keyMap, status = 0 } = failure as ServerError
  const isSilent = !message && !keyMap && status >= 500
  // Don't show the browser's error message, which means nothing to users.
  if (failure instanceof Error || isSilent)
    return useIntlStore().t(
      isOutcomeUnknown(failure)
        ? 'mobile.saving.unknown-way-on'
        : 'login.network.connection-error-message',
    )
  return message || useIntlStore().t(keyMap || unknown)
}
