import { writeLater } from './writeLater'

/** What scripts may read and write by any name. */
export interface ScriptView {
  [name: string]: unknown
}

/**
 * A record as scripts see it: a name stands for the view's own member where that has a value, else
 * for the record's field. Writing a name writes the record's field.
 */
export function scriptView<Members extends object>(
  members: Members,
  record?: object | null,
  { isReadOnly = false } = {},
) {
  return new Proxy(members, {
    get: (_, name) =>
      Reflect.get(members, name) ?? (record ? Reflect.get(record, name) : undefined),
    set(_, name, value) {
      if (record && !isReadOnly) writeLater(record, name, value)
      return true
    },
  }) as Members & ScriptView
}
