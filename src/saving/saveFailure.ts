import { failureMessage } from '@/session/failureMessage'
import { useIntlStore } from '@/session/intlStore'

/** Nobody knows whether it is saved: neither the save nor the look-up after it was answered. */
export class UnknownOutcomeError extends Error {}

/** What people are told of a failed save; `title` is the key for one that surely has failed. */
export function saveFailure(error: unknown, title: string) {
  const { t } = useIntlStore()
  if (!(error instanceof UnknownOutcomeError))
    return { title: t(title), message: failureMessage(error) }
  return { title: t('mobile.saving.unknown'), message: t('mobile.saving.unknown-way-on') }
}
