import { useInternalApiStore } from '@/core/internalApiStore'
import type { Callback } from './callback'

/** Calls a method of the booking server. Callers put the login token into the data themselves. */
export async function postToService(
  data: unknown,
  service: string,
  method: string,
  callback?: Callback,
) {
  const { request, requestOptionDefaults } = useInternalApiStore()
  const answer = await request<unknown>(
    `Services/${service}.svc/${method}`,
    requestOptionDefaults(data),
  )
  callback?.(answer)
  return answer
}

/** Scripts call it with `new` or without. */
export function webServiceRequest() {
  return { post: postToService }
}
