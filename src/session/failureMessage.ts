import type { ServerError } from '@/core/server/transport'
import { useIntlStore } from './intlStore'

/** What a failed call has to say to people: the server's words, if it could be reached. */
export function failureMessage(failure: unknown): string {
  // Not the browser's own words, which tell people nothing.
  if (failure instanceof Error) return useIntlStore().t('login.network.connection-error-message')
  return (failure as ServerError | undefined)?.message ?? ''
}
