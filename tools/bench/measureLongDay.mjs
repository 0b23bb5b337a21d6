import { onPhone } from './onPhone.mjs'
import { longestStandstill as standstillSince, noteStandstills } from './standstills.mjs'

const COUNT = 1000
const CHANGED = 'Moved to the garden'

/** Measures rendering a long day, then the update when a poll reports one changed reservation. */
export async function measureLongDay(client) {
  return onPhone(client, { signedIn: true, slowNetwork: false }, async ({ page }) => {
    let rows
    let isChanged = false
    let isTold = false
    await page.route('**/loadreservationoccurrences', async (route) => {
      rows ??= lengthen(await (await route.fetch()).json())
      const json = isChanged ? rows.with(COUNT / 2, { ...rows[COUNT / 2], subject: CHANGED }) : rows
      await route.fulfill({ json })
    })
    await page.route('**/Pull', async (route) => {
      const answer = await (await route.fetch()).json()
      await route.fulfill({ json: { ...answer, user: false, reservations: isChanged && !isTold } })
      isTold = isChanged
    })

    await page.addInitScript(noteStandstills)
    await page.goto(client.address, { waitUntil: 'commit' })
    // Timed from the page's start, since the day's response arrives before the application runs.
    const first = await page.evaluate(() => window.frameWhen('main h3', 'Reservation 0'))
    const drawing = await standstillSince(page, 0)

    await scrollThrough(page)
    const scrolling = await longestStandstill(page)
    const cards = await page.evaluate(noteRedrawnCards)
    await page.waitForTimeout(4000)
    const pulling = await longestStandstill(page)

    await page.evaluate(awaitChange, `Reservation ${COUNT / 2}`)
    isChanged = true
    const merged = await sinceAnswer(page, '#changed', CHANGED)
    const redrawn = await page.evaluate(() => window.redrawn.size)
    return {
      'First reservation on screen': `${Math.round(first)} ms after the page’s start`,
      'Longest standstill until then': drawing,
      'Longest standstill while scrolling': scrolling,
      'Longest standstill when nothing changed': pulling,
      'One changed reservation on screen': `${merged} ms after the answer`,
      'Cards drawn again for it': `${redrawn} of ${cards}`,
    }
  })
}

/** Repeats the day's upcoming meetings up to `COUNT`, each with its own id and subject. */
function lengthen(rows) {
  const next = rows.findIndex(({ subject }) => subject === 'Quarterly budget review')
  const meetings = rows.slice(next).filter(({ attendees }) => attendees.length > 1)
  return Array.from({ length: COUNT }, (_, index) => {
    const row = meetings[index % meetings.length]
    return { ...row, id: `${index}`, subject: `Reservation ${index}` }
  })
}

/** Milliseconds from the day's last response to the frame in which an element shows `text`. */
async function sinceAnswer(page, selector, text) {
  const shown = await page.evaluate((wanted) => window.frameWhen(...wanted), [selector, text])
  return Math.round(shown - (await lastAnswerEnd(page)))
}

/** Scrolls from the first reservation to the last, one screen per frame. */
function scrollThrough(page) {
  return page.evaluate(async (count) => {
    while (document.querySelectorAll('main [role=listitem]').length < count)
      await new Promise(requestAnimationFrame)
    const { documentElement } = document
    while (scrollY + innerHeight < documentElement.scrollHeight - 1) {
      scrollBy(0, innerHeight)
      await new Promise(requestAnimationFrame)
    }
  }, COUNT)
}

/** Runs in the page: gets ready for the change of one reservation. */
function awaitChange(subject) {
  // Every poll updates the clock; don't count the re-renders that this has caused.
  window.redrawn.clear()
  // By default, browsers keep only 250 resource timings.
  performance.clearResourceTimings()
  // Give the element an id: searching a thousand cards every frame would take longer than the
  // change. Rows that were scrolled past quickly have only their subject, without a card.
  const subjects = [...document.querySelectorAll('main [role=listitem] :is(h3, p)')]
  subjects.find(({ textContent }) => textContent.trim() === subject).id = 'changed'
}

/** The longest task since the previous call, ignoring those before the day's last response. */
async function longestStandstill(page) {
  return standstillSince(page, await lastAnswerEnd(page))
}

/** When the day was last read. */
function lastAnswerEnd(page) {
  return page.evaluate(
    () =>
      performance
        .getEntriesByType('resource')
        .findLast(({ name }) => name.endsWith('loadreservationoccurrences')).responseEnd,
  )
}

/** Runs in the page: starts recording which cards re-render, and returns the total card count. */
function noteRedrawnCards() {
  window.redrawn = new Set()
  const list = [...document.querySelectorAll('main [role=listitem]')]
  const instances = [document.querySelector('#app')._vnode.component]
  while (instances.length) {
    const instance = instances.pop()
    collect(instance.subTree)
    const { el } = instance.subTree
    const card = (el?.closest ? el : el?.parentElement)?.closest('main [role=listitem]')
    if (card) (instance.u ??= []).push(() => window.redrawn.add(card))
  }
  return list.length

  function collect(vnode) {
    if (vnode?.component) instances.push(vnode.component)
    else if (Array.isArray(vnode?.children)) for (const child of vnode.children) collect(child)
    if (vnode?.suspense) collect(vnode.suspense.activeBranch)
  }
}
