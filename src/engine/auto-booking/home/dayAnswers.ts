/** Whether somebody comes on a day of the week; null is for either. */
export const dayAnswers = [
  { value: true, name: 'yes', icon: 'check' },
  { value: null, name: 'open', icon: 'help' },
  { value: false, name: 'no', icon: 'cancel' },
] as const
