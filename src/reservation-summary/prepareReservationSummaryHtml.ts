import { arrivedOutline, loadOutline } from '@/ui/icons/iconOutline'
import { trustedHtml } from '@/ui/trustedHtml'

/** The image file names in the server's HTML, and the icons that replace them. */
const icons: Readonly<Record<string, string>> = {
  'res-details-clock.png': 'alarm',
  'res-details-prep16.png': 'cog',
  'res-details-clean16.png': 'broom',
  'res-details-location.png': 'map-marker',
  'res-details-checkin.png': 'check',
  'res-details-attendee.png': 'account',
  'res-details-waiting.gif': 'dots-circle',
  'res-details-av.png': 'monitor',
  'res-details-vc.png': 'account-group',
  'res-details-coffee.png': 'coffee-outline',
  'res-details-conn.png': 'access-point',
  'res-details-room-layout.png': 'table-furniture',
  'res-details-contact.png': 'phone',
  'res-details-hotel.png': 'bed',
}

/**
 * Adapts the server's HTML summary, which is made for mails: sanitises it, and replaces images that
 * the client has no files for with icons. `labels` are their accessible names, by file name.
 */
export async function prepareReservationSummaryHtml(
  html: string,
  labels: Readonly<Record<string, string>>,
) {
  // A `DOMParser` document runs no scripts and loads no resources.
  const { body } = new DOMParser().parseFromString(await trustedHtml(html), 'text/html')
  for (const table of body.querySelectorAll('table')) table.role = 'presentation'
  for (const text of body.querySelectorAll<HTMLElement>('td, h1, h2, h3, h4, h5, h6, p'))
    if (text.textContent?.trim()) text.dir = 'auto'
  const headings = body.querySelectorAll('h1, h2, h3, h4, h5, h6')
  headings[0]?.classList.add('is-title')
  // Continue from the page's own heading level, whichever levels the server used.
  headings.forEach((heading, index) => heading.setAttribute('aria-level', index ? '3' : '2'))
  for (const link of body.querySelectorAll<HTMLAnchorElement>('a[href^="http" i]')) {
    link.target = '_blank'
    link.rel = 'noopener noreferrer'
  }
  const pictures = Object.entries(icons).map(async ([file, icon]) => {
    const shown = body.querySelectorAll(
      file === CHECK_IN ? `img[src*="${file}"], .res-details-accepted` : `img[src*="${file}"]`,
    )
    if (!shown.length) return
    const picture = drawing(arrivedOutline(icon) ?? (await loadOutline(icon)), labels[file])
    picture.classList.add(file.replace(/\.\w+$/, ''))
    for (const element of shown) element.replaceWith(picture.cloneNode(true))
  })
  await Promise.all(pictures)
  body.querySelectorAll('td, th').forEach(markCell)
  return body.innerHTML
}

const CHECK_IN = 'res-details-checkin.png'

/** Adds classes for conditions that CSS selectors can't detect. */
function markCell(cell: Element) {
  const text = cell.textContent?.trim() ?? ''
  const pictures = cell.querySelectorAll('svg, img')
  if (!text && pictures.length === 1 && pictures[0] instanceof SVGElement)
    cell.classList.add('is-icon')
  if (/\S{20}/.test(text)) cell.classList.add('has-long-word')
}

function drawing(outline = '', label = '') {
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
  svg.setAttribute('viewBox', '0 0 24 24')
  svg.setAttribute('role', 'img')
  svg.setAttribute('aria-label', label)
  svg.append(document.createElementNS(svg.namespaceURI, 'path'))
  svg.firstElementChild?.setAttribute('d', outline)
  return svg
}
