import { FormObject } from '@/forms/managed/FormObject'
import { useUnsavedEntries } from '@/session/unsaved'

/**
 * What a settings page edits. Changes come back when the server has ended the session in between, so
 * this isn't for passwords.
 */
export function useEntries<T extends object>(record: T): FormObject<T> {
  const form = new FormObject(record)
  const unsaved = useUnsavedEntries(() => (form.isPristine ? undefined : form.changes))
  form.change(unsaved as Parameters<typeof form.change>[0])
  return form
}
