/*
 * Picks out the people with neither reservations nor a group, loads their names and puts them into
 * one message.
 */
import type { FoundColleague } from '@/core/records/people/foundColleague'
import { useContactInfoStore } from '@/people/contactInfoStore'
import { useIntlStore } from '@/session/intlStore'
import { useToastStore } from '@/ui/toasts/toastStore'

/** Shows a toast naming the people without reservations, except those found through a group. */
export async function tellNotFound(found: readonly FoundColleague[]) {
  const { t } = useIntlStore()
  const missing = found.filter(
    ({ reservations, collabgroupids }) => !reservations.length && !collabgroupids.length,
  )
  // One failed look-up must not keep the other names from being shown.
  const people = await Promise.allSettled(
    missing.map(({ userid }) => useContactInfoStore().loadById(userid)),
  )
  const names = people.flatMap((answer) =>
    answer.status === 'fulfilled' && answer.value ? (answer.value.name ?? '') : [],
  )
  if (!names.length) return
  // Two names are spelt out and the rest counted: five names give two and a `count` of 3.
  const namesList = names.slice(0, 2).join(`${t('culture.list-separator')} `)
  const count = Math.max(0, names.length - 2)
  useToastStore().addMessage(t('mobile.not-near-colleagues', { namesList, count }))
}
