import { computed, proxyRefs, useId } from 'vue'
import { useFormApi } from './managed/formApi'

/** The state and handlers of one field of the surrounding `ManagedForm`. */
export function useFormField(property: () => string) {
  const { state, fns } = useFormApi()

  const validationErrors = computed(() =>
    state.validationErrors.filter(({ path }) => path === property()),
  )

  return {
    state: proxyRefs({
      value: computed<unknown>(() => state.object && Reflect.get(state.object, property())),
      validationErrors,
      showValidationErrors: computed(
        () => validationErrors.value.length > 0 && state.interactedFormFields.includes(property()),
      ),
      property: computed(property),
      isActive: computed(() => state.activeFormField === property()),
      /** Fields are disabled during a submit, since edits made then would count as saved. */
      isBusy: computed(() => state.isBusy),
    }),
    fns: {
      update: (value: unknown) => fns.updateProperty(property(), value),
      interact: () => fns.handleFieldInteraction(property()),
      focus: () => fns.handleFieldFocus(property()),
      blur: () => fns.handleFieldBlur(property()),
    },
  }
}

/** The id of a control's error message, and its `aria-describedby` while the message shows. */
export function useFieldMessage(
  state: { readonly showValidationErrors: boolean },
  suffix: 'input' | 'drop-down' | 'toggle-switch',
) {
  const id = `${useId()}-${suffix}`
  const describedBy = computed(() => (state.showValidationErrors ? id : undefined))
  return { id, describedBy }
}
