import { isOutcomeUnknown, type ServerError } from '@/core/server/transport'
import { useIntlStore } from './intlStore'

/**
 * What a failed call has to say to people: the server's words, if it could be reached, or the text
 * of the given key where it refuses without a word.
 */
export function failureMessage(failure: unknown, unknown = 'login.opening-fail-message'): string {
  if (!failure) return ''
  const { message, keyMap, status = 0 } = failure as ServerError
  const isSilent = !message && !keyMap && status >= 500
  // Not the browser's own words, which tell people nothing.
  if (failure instanceof Error || isSilent)
    return useIntlStore().t(
      isOutcomeUnknown(failure)
        ? 'mobile.saving.unknown-way-on'
        : 'login.network.connection-error-message',
    )
  return message || useIntlStore().t(keyMap || unknown)
}
