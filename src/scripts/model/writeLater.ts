/**
 * Writes in a microtask: scripts rely on reading the old value until their synchronous code ends.
 * Writes keep their order; a write to a frozen record is ignored.
 */
export function writeLater(record: object, name: PropertyKey, value: unknown) {
  queueMicrotask(() => Reflect.set(record, name, value))
}
