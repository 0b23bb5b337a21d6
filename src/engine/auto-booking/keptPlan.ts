import type { AffinityEntry } from '@/core/records/automaticBooking'
import { forgetDraft, keepDraft, takeDraft } from '@/session/keptDraft'
import { signedInPerson } from '@/session/onOtherPerson'
import { RESTORE_LINK } from '@/session/sign-in/launchLink'
import type { AutobookDay } from './plan/insights'

const DRAFT = 'desk-plan'

/** The plan received so far, restored for the same user after a reload or a new sign-in. */
export interface KeptPlan {
  period: { from: Date; to: Date }
  /** `unheard`: the server is still planning, but this page no longer gets its messages. */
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
    // Keep the draft after an expired session, but drop it after a deliberate sign-out.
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
