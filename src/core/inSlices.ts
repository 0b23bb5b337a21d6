/** Milliseconds of work before yielding to the event loop. */
const SLICE = 12

/** Maps a long list piece by piece, so that the page can be scrolled and pressed meanwhile. */
export async function inSlices<Entry, Result>(
  list: Iterable<Entry>,
  map: (entry: Entry) => Result | Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = []
  let end = performance.now() + SLICE
  for (const entry of list) {
    if (performance.now() > end) {
      await nextTurn()
      end = performance.now() + SLICE
    }
    results.push(await map(entry))
  }
  return results
}

/** Yields to the event loop. Faster than `setTimeout`, which browsers throttle when nested. */
function nextTurn() {
  return new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })
}
