import type { Service } from '@/core/records/reservations/service'
import { useServiceInfoStore } from '@/places/serviceInfoStore'
import type { Callback } from '../callback'

/** A service as scripts get it: a copy, so that none of them changes what others see. */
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
