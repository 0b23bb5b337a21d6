/*
 * Describes the state and functions that a managed form shares with its fields, and carries them
 * through Vue's provide and inject. Fields read the state but change it only by calling the
 * functions.
 */
import { inject, type InjectionKey } from 'vue'
import type { ValidationError } from './managedFormMachine'

/** What `ManagedForm` provides to its fields and its slot. */
export interface FormApi {
  readonly state: {
    readonly object: object | undefined
    readonly changes: Record<string, unknown>
    readonly isUnchanged: boolean
    readonly isBusy: boolean
    readonly isValid: boolean
    /** The last submit failed. */
    readonly isError: boolean
    readonly disableSubmit: boolean
    readonly validationErrors: ValidationError[]
    readonly interactedFormFields: string[]
    readonly activeFormField: string | null
  }
  readonly fns: {
    submit(): void
    cancel(): void
    updateProperty(key: string, value: unknown): void
    handleFieldInteraction(key: string): void
    handleFieldFocus(key: string): void
    handleFieldBlur(key: string): void
  }
}

export const formApiKey: InjectionKey<FormApi> = Symbol('form')

export function useFormApi(): FormApi {
  // Call this during a component's setup, where inject can look up the ancestors; without a
  // provider it gives undefined.
  const api = inject(formApiKey)
  if (!api) throw new Error('A form field needs a ManagedForm around it')
  return api
}
