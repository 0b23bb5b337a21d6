/** Parses HTML in a document of its own, where no script runs and no picture loads. */
export function htmlToElement(html: string): HTMLElement {
  return new DOMParser().parseFromString(html, 'text/html').body
}
