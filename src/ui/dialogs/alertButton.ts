import type StyledButton from '../buttons/StyledButton.vue'

/** A button of an alert. Callers may add fields, which they get back when it is pressed. */
export interface AlertButton {
  typeStyle?: InstanceType<typeof StyledButton>['$props']['typeStyle']
  buttonText: string
}
