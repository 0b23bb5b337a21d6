import {
  APP_VERSION,
  HTTP_HEADERS,
  postOptions,
  type HeaderRecord,
  type RequestOptions,
} from '@/core/server/transport'

/**
 * Requests of scripts always tell the version of the client, not one of their own. They may do and
 * answer anything, and scripts were written for answers that may be nothing.
 */
export function requestOptionDefaults(
  body: unknown = {},
  headers: HeaderRecord = {},
): RequestOptions {
  const options = postOptions(body, { ...headers, [HTTP_HEADERS.VERSION]: APP_VERSION })
  return { ...options, isChange: true, isLenient: true }
}
