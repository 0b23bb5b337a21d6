import type { FormSchema } from '@/forms/managed/validate'

/**
 * A schema that only requires these fields to be filled, which is all the first forms need. A
 * validation library would take as long to download as the forms themselves.
 */
export function allFilled(
  fields: readonly string[],
  isFilled = (text: string) => text !== '',
): FormSchema {
  return {
    '~standard': {
      validate: (record) => ({
        issues: fields
          .filter((field) => !isFilled(String(Reflect.get(record as object, field) ?? '')))
          // No message: the disabled submit button is enough.
          .map((field) => ({ path: [field], message: '' })),
      }),
    },
  }
}
