import type StyledButton from '../buttons/StyledButton.vue'

/** A way out of an alert. Callers add what they need to know when it is pressed. */
export interface AlertButton {
  typeStyle?: InstanceType<typeof StyledButton>['$props']['typeStyle']
  buttonText: string
}
