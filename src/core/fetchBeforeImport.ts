/** Finished and pending downloads, by URL. */
const fetches = new Map<string, Promise<unknown>>()

/**
 * Fetches the files of an `import()` into the browser's cache, so that a failure can be retried.
 * Firefox never requests a failed module again, nor WebKit one whose preload failed, even after a
 * reload. The build calls this before each import; `files` are relative to `importer`.
 */
export function fetchBeforeImport(files: readonly string[], importer: string) {
  return Promise.all(
    files.map((file) => {
      const { href } = new URL(file, importer)
      if (!fetches.has(href) && !isOnPage(href)) fetches.set(href, download(href))
      return fetches.get(href)
    }),
  )
}

/** Whether the document already includes the file, like the entry script and style sheets. */
function isOnPage(address: string) {
  return (
    [...document.scripts].some(({ src }) => src === address) ||
    [...document.styleSheets].some(({ href }) => href === address)
  )
}

async function download(address: string) {
  try {
    const answer = await fetch(address)
    if (!answer.ok) throw new Error(`${address} was answered with ${answer.status}`)
    await answer.blob()
  } catch (error) {
    fetches.delete(address)
    throw error
  }
}
