import type { ServerError } from '@/core/server/transport'
import { useIntlStore } from './intlStore'

/** What a failed call has to say to people: the server's words, if it could be reached. */
export function failureMessage(failure: unknown): string {
  const { message = '', keyMap, status = 0 } = (failure ?? {}) as ServerError
  const isSilent = !message && !keyMap && status >= 500
  // Not the browser's own words, which tell people nothing.
  if (failure instanceof Error || isSilent)
    return useIntlStore().t('login.network.connection-error-message')
  return message
}
