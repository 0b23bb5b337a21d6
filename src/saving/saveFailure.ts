import { failureMessage } from '@/session/failureMessage'
import { useIntlStore } from '@/session/intlStore'
import { UnknownOutcomeError } from './reservationSaver'

/** What people are told of a failed save; `title` is the key for one that surely has failed. */
export function saveFailure(error: unknown, title: string) {
  const { t } = useIntlStore()
  if (!(error instanceof UnknownOutcomeError))
    return { title: t(title), message: failureMessage(error) }
  return { title: t('mobile.saving.unknown'), message: t('mobile.saving.unknown-way-on') }
}
