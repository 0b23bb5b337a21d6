/*
 * Runs a form as three parallel regions: submitting, tracking changes and validating. A CHANGE
 * patches the record and raises VALIDATE, and the outcome decides whether validity rests in the
 * state that SUBMIT requires. A successful submit raises CHANGE once more, so the record is
 * compared and validated again. The submit and validate actors are only typed here and must be
 * supplied before the chart runs, while the handlers do nothing unless replaced.
 */
import { assign, raise, setup, stateIn, type PromiseActorLogic } from 'xstate'

/** What the chart needs of a `FormObject`. */
export interface EditedRecord {
  readonly isPristine: boolean
  change(patch?: Record<string, unknown>): void
}

export interface ValidationError {
  /** The field's name, or a dotted path for a nested value. */
  path: string
  message: string
}

/**
 * One shared array stands for "no errors", so assigning it again keeps the same reference. It must
 * not be mutated.
 */
const NO_ERRORS: ValidationError[] = []

export interface FormContext {
  /** A form without a record can still be submitted. */
  formObject: EditedRecord | undefined
  validationErrors: ValidationError[]
  /** The fields whose errors may be shown. */
  interactedFormFields: string[]
  activeFormField: string | null
}

export type FormEvent =
  | { type: 'SUBMIT' | 'CANCEL' | 'VALIDATE' }
  | { type: 'CHANGE'; transform?: Record<string, unknown> }
  | { type: 'FIELDINTERACTION' | 'FIELDFOCUS' | 'FIELDBLUR'; value: string }

type Tell = (args: unknown, outcome: { value: unknown }) => void
const untold = () => {}

export const managedFormMachine = setup({
  types: {
    context: {} as FormContext,
    input: {} as { formObject: EditedRecord | undefined },
    events: {} as FormEvent,
  },
  actors: {
    submit: {} as PromiseActorLogic<unknown>,
    validate: {} as PromiseActorLogic<ValidationError[]>,
  },
  actions: {
    handleSubmitSuccess: untold as Tell,
    handleSubmitError: untold as Tell,
    afterChange: untold,
  },
  guards: {
    canSubmit: stateIn('#valid'),
    // Without a record this is false, so a CHANGE then leads to the changed state.
    isPristine: ({ context }) => context.formObject?.isPristine ?? false,
  },
}).createMachine({
  id: 'form',
  type: 'parallel',
  context: ({ input }) => ({
    formObject: input.formObject,
    validationErrors: NO_ERRORS,
    interactedFormFields: [],
    activeFormField: '',
  }),
  on: {
    FIELDINTERACTION: {
      actions: assign({
        // A name already listed returns the same array, so repeated interaction adds no
        // duplicates.
        interactedFormFields: ({ context: { interactedFormFields: names }, event }) =>
          names.includes(event.value) ? names : [...names, event.value],
      }),
    },
    FIELDFOCUS: { actions: assign({ activeFormField: ({ event }) => event.value }) },
    FIELDBLUR: {
      actions: assign({
        activeFormField: null,
        // Leaving a field hides its errors until the next interaction; validationErrors is not
        // touched.
        interactedFormFields: ({ context, event }) =>
          context.interactedFormFields.filter((name) => name !== event.value),
      }),
    },
  },
  states: {
    behavior: {
      initial: 'idle',
      states: {
        idle: { on: { SUBMIT: { guard: 'canSubmit', target: 'busy' } } },
        busy: {
          invoke: {
            src: 'submit',
            onDone: {
              target: 'success',
              actions: {
                type: 'handleSubmitSuccess',
                // Passes what the submit resolved with to the handler as its value; the error
                // branch does the same with the rejection.
                params: ({ event }) => ({ value: event.output }),
              },
            },
            onError: {
              target: 'error',
              actions: {
                type: 'handleSubmitError',
                params: ({ event }) => ({ value: event.error }),
              },
            },
          },
        },
        success: {
          // The success handler may have called `checkpoint`, so check again for changes.
          entry: raise({ type: 'CHANGE' }),
          on: { SUBMIT: { guard: 'canSubmit', target: 'busy' } },
        },
        error: {
          on: { SUBMIT: { guard: 'canSubmit', target: 'busy' }, CANCEL: 'idle' },
        },
      },
    },
    change: {
      initial: 'unchanged',
      states: {
        unchanged: { entry: raise({ type: 'VALIDATE' }), on: { CHANGE: 'changing' } },
        changing: {
          // The patch must be applied on entry, because the guards below then read isPristine from
          // the patched record. The CHANGE raised after a success has no transform, so it only
          // repeats the comparison. Every CHANGE passes through here, so the state that follows is
          // entered anew and raises VALIDATE even if the form was already changed.
          entry: ({ context, event }) => {
            if (event.type === 'CHANGE') context.formObject?.change(event.transform)
          },
          always: [{ guard: 'isPristine', target: 'unchanged' }, { target: 'changed' }],
        },
        changed: { entry: raise({ type: 'VALIDATE' }), on: { CHANGE: 'changing' } },
      },
    },
    validity: {
      initial: 'validating',
      // An edit abandons a validation that still runs and starts a new one.
      on: { VALIDATE: '.validating' },
      states: {
        validating: {
          invoke: {
            src: 'validate',
            onDone: [
              {
                // One error is enough for invalid, and an empty list falls through to valid.
                // Errors from the previous run stay in the context until this one ends.
                guard: ({ event }) => event.output.length > 0,
                target: 'invalid',
                actions: assign({ validationErrors: ({ event }) => event.output }),
              },
              { target: 'valid' },
            ],
            onError: { target: 'invalid', actions: assign({ validationErrors: NO_ERRORS }) },
          },
        },
        valid: { id: 'valid', entry: [assign({ validationErrors: NO_ERRORS }), 'afterChange'] },
        invalid: { entry: 'afterChange' },
      },
    },
  },
})
