import { onPhone } from './onPhone.mjs'
import { longestStandstill as standstillSince, noteStandstills } from './standstills.mjs'

const COUNT = 1000
const CHANGED = 'Moved to the garden'

/** Draws a day, and then what a pull brings when a colleague changes one of its reservations. */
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
    // Its answer is here before the application is.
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

/** The day's meetings that are still to come, over and over, each under its own name. */
function lengthen(rows) {
  const next = rows.findIndex(({ subject }) => subject === 'Quarterly budget review')
  const meetings = rows.slice(next).filter(({ attendees }) => attendees.length > 1)
  return Array.from({ length: COUNT }, (_, index) => {
    const row = meetings[index % meetings.length]
    return { ...row, id: `${index}`, subject: `Reservation ${index}` }
  })
}

/** Milliseconds from the last read of the day to the frame in which an element says a text. */
async function sinceAnswer(page, selector, text) {
  const shown = await page.evaluate((wanted) => window.frameWhen(...wanted), [selector, text])
  return Math.round(shown - (await lastAnswerEnd(page)))
}

/** From the first reservation to the last one, a screen with each frame. */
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
  // The clock moves with every pull; what follows it is no part of the change.
  window.redrawn.clear()
  // Browsers note no more than 250 requests.
  performance.clearResourceTimings()
  // Looking through a thousand cards with each frame would take longer than the change. What was
  // passed quickly has only its subject, without a card.
  const subjects = [...document.querySelectorAll('main [role=listitem] :is(h3, p)')]
  subjects.find(({ textContent }) => textContent.trim() === subject).id = 'changed'
}

/** Since it was last asked, and since the day's answer. */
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

/** Runs in the page: notes from now on in which cards a component is drawn again; answers their number. */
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
