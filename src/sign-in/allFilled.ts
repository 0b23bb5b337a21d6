import type { FormSchema } from '@/forms/managed/validate'

/**
 * All that the first forms ask for: a text in each of these fields. A validation library would take
 * as long to arrive as the forms themselves.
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
          // The button says it by being disabled.
          .map((field) => ({ path: [field], message: '' })),
      }),
    },
  }
}
