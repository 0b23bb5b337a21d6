/** How long a worker may go without a message to or from it, in milliseconds. */
const SILENCE = 60_000

interface WorkerStep<Result> {
  worker: Worker
  resolve: (result: Result) => void
  reject: (reason: unknown) => void
  /** Sends a message to the worker. */
  post: (message: object, transfer?: Transferable[]) => void
  /** Aborts when the worker has ended, for any reason. */
  ended: AbortSignal
}

/**
 * Runs source code in a new worker until `use` resolves or rejects, the code throws, `signal`
 * aborts or a minute passes without a message. The worker is terminated when the promise settles.
 */
export async function startWorker<Result>(
  text: string,
  type: WorkerType,
  signal: AbortSignal,
  use: (step: WorkerStep<Result>) => void,
) {
  signal.throwIfAborted()
  const address = URL.createObjectURL(new Blob([text], { type: 'text/javascript' }))
  const end = new AbortController()
  let silence: ReturnType<typeof setTimeout> | undefined
  let worker: Worker | undefined
  try {
    const started = new Worker(address, { type })
    worker = started
    return await new Promise<Result>((resolve, reject) => {
      function listenOn() {
        clearTimeout(silence)
        silence = setTimeout(() => reject(new Error('The script has gone silent')), SILENCE)
      }
      function post(message: object, transfer: Transferable[] = []) {
        if (end.signal.aborted) return
        started.postMessage(message, transfer)
        listenOn()
      }
      listenOn()
      started.addEventListener('message', listenOn, { signal: end.signal })
      started.addEventListener('error', (event) => {
        // Don't report it as an uncaught error of the page.
        event.preventDefault()
        // A module that fails to parse gives an event without a message.
        reject(new Error(event.message || 'The script could not be read'))
      })
      signal.addEventListener('abort', () => reject(signal.reason), { signal: end.signal })
      use({ worker: started, resolve, reject, post, ended: end.signal })
    })
  } finally {
    clearTimeout(silence)
    end.abort()
    worker?.terminate()
    URL.revokeObjectURL(address)
  }
}
