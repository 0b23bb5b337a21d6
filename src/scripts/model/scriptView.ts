import { writeLater } from './writeLater'

/** An object on which scripts may read and write any property. */
export interface ScriptView {
  [name: string]: unknown
}

/**
 * A proxy of a record for scripts. A read returns the property of `members` unless that is null or
 * undefined, else the record's. A write goes to the record.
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
