import { FormObject } from '@/forms/managed/FormObject'
import { useUnsavedEntries } from '@/session/unsaved'

/**
 * The form object of a settings page. Unsaved changes are stored and restored after a reload or an
 * ended session, so don't use it for passwords.
 */
export function useEntries<T extends object>(record: T): FormObject<T> {
  const form = new FormObject(record)
  const unsaved = useUnsavedEntries(() => (form.isPristine ? undefined : form.changes))
  form.change(unsaved as Parameters<typeof form.change>[0])
  return form
}
