import type { ValidationError } from './managedFormMachine'

interface Outcome {
  issues?: readonly {
    message: string
    path?: readonly (PropertyKey | { readonly key: unknown })[]
  }[]
}

/** What valibot makes, or whatever else follows the same standard. */
export interface FormSchema {
  '~standard': { validate: (record: unknown) => Outcome | Promise<Outcome> }
}

/** Every error of the record; none when there is nothing to check against. */
export async function validate(
  schema: FormSchema | undefined,
  record: unknown,
): Promise<ValidationError[]> {
  const result = await schema?.['~standard'].validate(record)
  return (result?.issues ?? []).map(({ path = [], message }) => ({
    path: path.map((step) => String(typeof step === 'object' ? step.key : step)).join('.'),
    message,
  }))
}
