/** How long to wait before the second and the third try, in milliseconds. */
const PAUSES = [500, 1500]

/**
 * Loads a lazy chunk, as in `fetchCode(() => import('./X.vue'))`, with retries for a brief loss of
 * connection. `fetchBeforeImport` makes sure that WebKit and Firefox really repeat the request.
 */
export async function fetchCode<Code>(load: () => Promise<Code>): Promise<Code> {
  for (const pause of PAUSES) {
    try {
      return await load()
    } catch (error) {
      console.warn('A part of the application is fetched again', error)
      await new Promise((resolve) => setTimeout(resolve, pause))
    }
  }
  return load()
}

/**
 * Whether a reload would bring the application back. It is the only cure when an update has replaced
 * the files, and when the browser remembers a failed import after all, as an older Chromium does.
 */
export async function canReload() {
  try {
    const options = {
      method: 'HEAD',
      cache: 'no-store',
      signal: AbortSignal.timeout(5000),
    } as const
    return (await fetch(location.pathname, options)).ok
  } catch {
    return false
  }
}
