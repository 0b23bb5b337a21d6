/** Why an action may not go on. */
export interface RuleFailure {
  /**
   * A rule refuses; its script broke; the rules could not be read; or a script keeps silent, which
   * may still change.
   */
  reason: 'refused' | 'broken' | 'unread' | 'silent'
  /** The person may go on all the same. */
  isOptional: boolean
  /** In the person's language. */
  text: string
}

export type RuleDecision = 'proceed' | 'stop' | 'ask'
