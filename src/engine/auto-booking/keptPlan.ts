import type { AffinityEntry } from '@/core/records/automaticBooking'
import { forgetDraft, keepDraft, takeDraft } from '@/session/keptDraft'
import { signedInPerson } from '@/session/onOtherPerson'
import { RESTORE_LINK } from '@/session/sign-in/launchLink'
import type { AutobookDay } from './plan/insights'

const DRAFT = 'desk-plan'

/** A plan as far as it has been told, for the same person after a reload or a new sign-in. */
export interface KeptPlan {
  period: { from: Date; to: Date }
  /** Unheard is one that the server goes on with, but no longer tells this page about. */
  state: 'planning' | 'planned' | 'unheard' | 'lost' | 'refused'
  days: readonly AutobookDay[]
  affinities: readonly AffinityEntry[]
}

export function keepPlan(plan: KeptPlan | undefined) {
  if (!signedInPerson()) return
  if (plan) keepDraft(signedInPerson(), JSON.stringify(plan), DRAFT)
  else forgetDraft(DRAFT)
}

export function takePlan(): KeptPlan | undefined {
  if (!signedInPerson()) {
    // Whoever signs out, other than whose session has ended, isn't brought back to anything.
    if (!localStorage.getItem(RESTORE_LINK)) forgetDraft(DRAFT)
    return undefined
  }
  const text = takeDraft(DRAFT)
  if (!text) return undefined
  const { period, days, ...plan } = JSON.parse(text) as KeptPlan
  return {
    ...plan,
    period: { from: new Date(period.from), to: new Date(period.to) },
    days: days.map((planned) => ({ ...planned, day: new Date(planned.day) })),
  }
}
