/** Whether the user comes in on a weekday; null means either is fine. */
export const dayAnswers = [
  { value: true, name: 'yes', icon: 'check' },
  { value: null, name: 'open', icon: 'help' },
  { value: false, name: 'no', icon: 'cancel' },
] as const
