import type { Service } from '@/core/records/reservations/service'
import { useServiceInfoStore } from '@/places/serviceInfoStore'
import type { Callback } from '../callback'

/** A copy of a service for scripts, so that they can't change the shared record. */
export function scriptService(service: Service, serviceid: number | string) {
  const copy = { ...service, serviceid }
  return { ...copy, get: (name: string): unknown => Reflect.get(copy, name) }
}

async function getAll(callback?: Callback) {
  const services = await useServiceInfoStore().getServices()
  const list = Object.entries(services).map(([id, service]) => scriptService(service, id))
  callback?.(list)
  return list
}

/** Scripts call it with `new` or without, or use its `fn`. */
export function serviceVM() {
  return { getAll }
}
serviceVM.fn = { getAll }
