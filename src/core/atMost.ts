/** Milliseconds that a page waits for a request before it renders without the result. */
const PATIENCE = 3000

/** Resolves with the result, or with undefined on timeout. The request isn't cancelled. */
export function atMost<Answer>(answer: Promise<Answer>): Promise<Answer | undefined> {
  const pause = new Promise<undefined>((resolve) => setTimeout(resolve, PATIENCE))
  return Promise.race([answer, pause])
}
