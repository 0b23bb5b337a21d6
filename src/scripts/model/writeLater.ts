/**
 * Scripts rely on reading the former value until their current step has ended. Writes land in the
 * order made; what can't be written stays as it is.
 */
export function writeLater(record: object, name: PropertyKey, value: unknown) {
  queueMicrotask(() => Reflect.set(record, name, value))
}
