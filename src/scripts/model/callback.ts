/** Where scripts take an answer. They may leave it out. */
export type Callback = ((...answer: unknown[]) => unknown) | null
