/*
 * Drives WebKitGTK through one long journey in which each step goes on from the page that the last
 * one left. The browser loads the app through a proxy, whose record of exchanges tells the test
 * what was really sent and answered, and whose `changes` and `dropped` settings bend or cut the
 * traffic. What is on screen is measured by functions that run in the page, and the points they
 * return are fed to the mouse. Saves are counted from the start, so the steps can't be reordered
 * without changing what they expect.
 */
import { writeFile } from 'node:fs/promises'
import { setTimeout } from 'node:timers/promises'
import { expect, test as base } from '@playwright/test'
import { asks } from '../../demo/chats/chart'
import { RESOURCE } from '../../demo/places/placeFields'
import { forms } from '../../demo/settings/forms'
import { ownOrganisation } from '../people'
import { Browser, PATIENCE } from './Browser'
import { openLine, type Line } from './openLine'
import { alongLane, emptyLane, placesOnScreen } from './onScreen'

/**
 * Only its menu label is used, to find the button for desks.
 */
const deskForm = forms.find(({ resourcetypes }) => resourcetypes.some((id) => id === RESOURCE.desk))

/** The journey's own: its answer names the scope that its code ran in. */
const chart = {
  initial: 'question',
  states: {
    question: asks('where', 'text', 'end', [
      {
        widget: 'computedValue',
        textString: 'Run the code',
        code: 'fns.runtime.exec(globalThis.constructor.name)',
      },
    ]),
    end: {
      meta: { widget: 'textMessage', target: 'bot', textString: 'That was all.' },
      entry: 'syncContext',
      type: 'final',
    },
  },
}

const test = base.extend<{ line: Line; webkit: Browser }>({
  line: async ({ baseURL }, use) => {
    const line = await openLine(baseURL ?? '')
    await use(line)
    line.close()
  },
  // Depends on `line`, so the proxy opens before the browser and closes after it.
  webkit: async ({ line }, use, info) => {
    const webkit = await Browser.launch()
    try {
      await webkit.open(line.address.href)
      await use(webkit)
      // Has to come before the browser is closed, or there is no screen left to capture.
      if (info.status !== info.expectedStatus)
        await writeFile(info.outputPath('screen.png'), await webkit.screenshot())
    } finally {
      webkit.close()
    }
  },
})

test('somebody signs in, books a desk on the plan, pulls a reservation and holds a chat', async ({
  webkit,
  line,
}) => {
  // Every save so far, in order: the body that was sent, with the status of its answer added.
  const saves = () =>
    line.exchanges
      .filter(({ path }) => path.endsWith('/Save6'))
      .map(({ status, sent }) => ({ ...JSON.parse(sent), status }))

  /** Whenever this runs, that is a working day with all of its hours ahead. */
  async function goToWednesday() {
    // Counts from today, so the page must show today when this is called. Sunday gives 10 % 7 = 3
    // and Tuesday 8 % 7 = 1; on a Wednesday the 0 becomes 7, the one next week.
    const days = (10 - new Date().getDay()) % 7 || 7
    for (let day = 0; day < days; day++) await webkit.press('button', /^Next day/)
  }

  /** Waits until the plan stands still, with a mark on each desk that its picture shows. */
  async function atRest() {
    // The plan may not be there yet. A failed first reading just counts as different from the
    // next.
    let now = await readPlan().catch(() => undefined)
    // Each try compares two readings 400 ms apart, so a plan still moving or still being marked
    // fails and is read again.
    await expect(async () => {
      const before = now
      await setTimeout(400)
      now = await readPlan()
      expect(now).toEqual(before)
      expect(now.places.length).toBeGreaterThan(3)
      expect(now.places.filter(({ isMarked }) => !isMarked)).toEqual([])
    }).toPass(PATIENCE)
    return readPlan()
  }

  function readPlan() {
    // The page function can't reach the proxy, so the plans that passed through it are handed over
    // as an argument.
    const plans = line.exchanges
      .filter(({ path }) => path.endsWith('/LoadByFloorplanId'))
      .map(({ answer }) => JSON.parse(answer))
    return webkit.run(placesOnScreen, plans)
  }

  // The demo's rules ask back at some places and times.
  line.changes['/GetEnabledRules'] = () => []

  await test.step('sign in', async () => {
    await webkit.type('input', ownOrganisation())
    await webkit.press('button', /^Continue/)
    await webkit.type('input[autocomplete=username]', 'employee@demo.example')
    await webkit.type('input[type=password]', 'demo')
    await webkit.press('button', /^Sign in/)
    await goToWednesday()
  })

  await test.step('the picture lies under its marks, also after a zoom', async () => {
    await webkit.press('nav button', /^New/)
    await webkit.press('[role=dialog] button', new RegExp(`^${deskForm?.menu}`))
    // It begins near the places that were found.
    await atRest()
    await webkit.press('.map-controls button', /^Show everything/)
    const before = await atRest()
    await webkit.press('.map-controls button', /^Zoom in/)
    await expect.poll(async () => (await atRest()).width).toBeGreaterThan(before.width)
  })

  await test.step('book a desk on the plan', async () => {
    // Set anew at each try, so that it ends as the desk that was really clicked and can be
    // compared with the saved location.
    let desk = 0
    await expect(async () => {
      const free = (await atRest()).places.filter(({ isFree }) => isFree)
      // The middle of the list: of five free desks, the one at index 2.
      const place = free[Math.floor(free.length / 2)]
      if (!place) throw new Error('No desk in sight is free')
      desk = place.id
      await webkit.drag(place)
    }).toPass(PATIENCE)
    await webkit.press('.sign-post button', /^Select options/)
    await webkit.press('button', /^Confirm reservation/)
    // An array must match in length too, so a second save would fail here.
    await expect.poll(saves).toMatchObject([{ status: 200, locations: [desk] }])
    await webkit.see('button', /^Next day/)
  })

  await test.step('a page whose files were lost opens at the next try, without a reload', async () => {
    // A mark that a reload would wipe out. Finding it at the end of the step proves that the page
    // was never loaded again.
    await webkit.run(() => void (document.body.dataset.kept = 'yes'))
    line.dropped = /\/assets\/.*\.js$/
    await webkit.press('a[href$="#/scheduler"]')
    await webkit.see('p, div', /^The page didn’t open/)
    line.dropped = undefined
    await webkit.press('a[href$="#/scheduler"]')
    await webkit.see('.lane.is-ready')
    await webkit.see('body[data-kept]')
  })

  await test.step('pull a reservation in the scheduler', async () => {
    await goToWednesday()
    // So far ahead, hardly anybody has booked.
    for (let week = 0; week < 5; week++) await webkit.press('button', /^Next week/)
    let lane = ''
    await expect(async () => (lane = await webkit.run(emptyLane))).toPass(PATIENCE)
    // Pulls from the middle of the lane to 60 pixels further along.
    await webkit.drag(...(await webkit.run(alongLane, lane, [0, 20, 40, 60])))
    await webkit.press('[role=complementary] button', /^Confirm reservation/)
    await expect.poll(saves).toMatchObject([{}, { status: 200 }])

    // And once it is saved, to a later time.
    await webkit.see('body:not(:has([role=complementary]))')
    await webkit.see(`.lane[style*="--index: ${lane};"] .lane-event`)
    // Starts 30 pixels along, within the stretch just pulled, so the mouse takes hold of the
    // reservation and carries it 70 pixels on.
    await webkit.drag(...(await webkit.run(alongLane, lane, [30, 50, 70, 100])))
    await expect.poll(saves).toMatchObject([{}, {}, { status: 200 }])
    const [, pulled, moved] = saves()
    expect(moved.locations).toEqual(pulled.locations)
    expect(moved.startDate).not.toBe(pulled.startDate)
  })

  await test.step('hold a chat whose code runs in a worker', async () => {
    // Must be set before the chat opens, since it replaces the statechart in the definition on its
    // way to the page.
    line.changes['/chat/definition/'] = (chat) => ({ ...chat, statechart: JSON.stringify(chart) })
    await webkit.run(() => void (location.hash = '/chat/bot/find-a-desk'))
    await webkit.press('.chat button', /^Run the code/)
    await webkit.see('.chat *', /^That was all/)
    // The name that the code found reaches the server with the context. Run in the page itself, it
    // would have been `Window`.
    await expect
      .poll(() => line.last('updatecontext')?.sent)
      .toContain('DedicatedWorkerGlobalScope')
  })
})
