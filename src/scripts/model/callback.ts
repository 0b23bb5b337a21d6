/** A script's callback for a result. Scripts may omit it. */
export type Callback = ((...answer: unknown[]) => unknown) | null
