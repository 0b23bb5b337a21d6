import {
  APP_VERSION,
  HTTP_HEADERS,
  postOptions,
  type HeaderRecord,
  type RequestOptions,
} from '@/core/server/transport'

/**
 * Options for a script's request. It always carries the client's version, not the script's. Any
 * request may change data, and scripts expect undefined, not an error, for a non-JSON response.
 */
export function requestOptionDefaults(
  body: unknown = {},
  headers: HeaderRecord = {},
): RequestOptions {
  const options = postOptions(body, { ...headers, [HTTP_HEADERS.VERSION]: APP_VERSION })
  return { ...options, isChange: true, isLenient: true }
}
