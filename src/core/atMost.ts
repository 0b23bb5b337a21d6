/** What a page waits for before it shows what it has, in milliseconds. */
const PATIENCE = 3000

/** The answer, or nothing when it takes too long: it may still come. */
export function atMost<Answer>(answer: Promise<Answer>): Promise<Answer | undefined> {
  const pause = new Promise<undefined>((resolve) => setTimeout(resolve, PATIENCE))
  return Promise.race([answer, pause])
}
