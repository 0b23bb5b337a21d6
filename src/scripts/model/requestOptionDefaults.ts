import { APP_VERSION, HTTP_HEADERS, postOptions, type HeaderRecord } from '@/core/server/transport'

/** Requests of scripts always tell the version of the client, not one of their own. */
export function requestOptionDefaults(body: unknown = {}, headers: HeaderRecord = {}) {
  return postOptions(body, { ...headers, [HTTP_HEADERS.VERSION]: APP_VERSION })
}
