import type { GenericSchema, GenericSchemaAsync } from 'valibot'
import type { ValidationError } from './managedFormMachine'

export type FormSchema = GenericSchema | GenericSchemaAsync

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
