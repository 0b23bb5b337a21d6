import type { ValidationError } from './managedFormMachine'

interface Outcome {
  issues?: readonly {
    message: string
    path?: readonly (PropertyKey | { readonly key: unknown })[]
  }[]
}

/** A valibot schema, or any other Standard Schema. */
export interface FormSchema {
  '~standard': { validate: (record: unknown) => Outcome | Promise<Outcome> }
}

/** All validation errors of the record; none without a schema. */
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
