import { request } from '@/core/server/transport'
import type { Callback } from './callback'
import { requestOptionDefaults } from './requestOptionDefaults'

/** Calls a method of the booking server. Callers put the login token into the data themselves. */
export async function postToService(
  data: unknown,
  service: string,
  method: string,
  callback?: Callback,
) {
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
