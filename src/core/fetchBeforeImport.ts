/** By address: the files that have arrived or are on their way. */
const fetches = new Map<string, Promise<unknown>>()

/**
 * Brings the files of an `import()` into the browser's cache, in a way that can be repeated. Firefox
 * never asks again for a module that failed, and WebKit not for one whose preloading failed, not even
 * after a reload. The build calls this before each import; `files` are relative to `importer`.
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

/** The first script and the first style sheets. */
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
