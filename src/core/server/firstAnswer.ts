/** Queries all servers at once. Resolves with the first success, or rejects with the last error. */
export async function firstAnswer<Answer>(
  servers: readonly string[],
  ask: (server: string) => Promise<Answer>,
): Promise<{ data: Answer; url: string }> {
  let lastFailure: unknown
  const asked = servers.map(async (url) => {
    try {
      return { data: await ask(url), url }
    } catch (error) {
      lastFailure = error
      throw error
    }
  })
  return Promise.any(asked).catch(() => {
    throw lastFailure
  })
}
