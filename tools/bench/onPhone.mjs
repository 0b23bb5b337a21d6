const WAIT = 60_000
/** The browser may crash on a busy machine. */
const ATTEMPTS = 3

/** The demo employee's signed-in storage state, by the client's URL. */
const storages = new Map()

/**
 * Runs `use` in a fresh browser that emulates a phone: a slow processor and, by default, a slow
 * network. With `signedIn`, it has the demo employee's session and preferences; with `wasHere`,
 * also a warm cache. `openPage` opens more such pages. A crash restarts the run in a new browser.
 */
export async function onPhone({ address, launch }, options, use) {
  for (let attempt = 1; ; attempt++) {
    // A browser of its own each time: nothing is cached, compiled or connected yet.
    const browser = await launch()
    let hasBroken = false
    const onBreakdown = () => (hasBroken = true)
    browser.on('disconnected', onBreakdown)
    try {
      return await use(await openPhone(browser, address, options, onBreakdown))
    } catch (error) {
      if (!hasBroken || attempt === ATTEMPTS) throw error
      console.log('  (The browser broke down; once more with another one.)')
    } finally {
      await browser.close()
    }
  }
}

async function openPhone(
  browser,
  address,
  { signedIn = false, wasHere = false, slowNetwork = true },
  onCrash,
) {
  const phone = {
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    // The agenda's order changes after working hours, so use a time zone where it is morning.
    timezoneId: morningZone(),
    ignoreHTTPSErrors: true,
  }
  if (signedIn && !storages.has(address))
    storages.set(address, await signIn(await browser.newContext(phone), address))
  const storageState = signedIn ? storages.get(address) : undefined
  const context = await browser.newContext({ ...phone, storageState })
  // Browsers keep compiled scripts from the second visit on.
  for (let visits = 0; visits < (wasHere ? 2 : 0); visits++) await visit(context, address)
  await context.addInitScript(addFrameWhen)
  const openPage = () => openSlowPage(context, slowNetwork, onCrash)
  return { ...(await openPage()), openPage }
}

async function openSlowPage(context, slowNetwork, onCrash) {
  const page = await context.newPage()
  page.on('crash', onCrash)
  page.setDefaultTimeout(WAIT)
  const devtools = await context.newCDPSession(page)
  // Only when throttling: with the Network domain enabled, large responses take 50% longer.
  if (slowNetwork) {
    await devtools.send('Network.enable')
    await devtools.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 150,
      downloadThroughput: 1_600_000 / 8,
      uploadThroughput: 750_000 / 8,
    })
  }
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return { page, devtools }
}

/** The sign of `Etc/GMT` zones is inverted: `Etc/GMT-2` is UTC+2. */
function morningZone() {
  const ahead = ((46 - new Date().getUTCHours()) % 24) - 12
  return `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`
}

async function signIn(context, address) {
  const { origin } = new URL(address)
  await context.request.post(`${origin}/Services/UsersWS.svc/Login`, {
    data: { dbtoken: 'demo', usernameOrEmail: 'employee@demo.example', password: 'demo' },
  })
  await visit(context, address)
  const state = await context.storageState()
  await context.close()
  return state
}

async function visit(context, address) {
  const page = await context.newPage()
  await page.addInitScript(() => localStorage.setItem('dbtoken', 'demo'))
  await page.goto(address)
  await page.getByText('Service design critique').first().waitFor({ timeout: WAIT })
  await untilSaved(page)
  await page.close()
}

/** Waits until the preferences, such as the launch page, are saved. */
export async function untilSaved(page) {
  await page.waitForTimeout(2000)
  await page.waitForFunction(
    () =>
      localStorage.getItem('profile_hash') &&
      !Object.keys(localStorage).some((key) => key.startsWith('_upc_')),
  )
}

/**
 * Runs in the page, before its own scripts. `frameWhen` resolves with the time at which a matching
 * element has been painted and the main thread is free. `text` must equal the element's whole text.
 */
function addFrameWhen() {
  // By default, browsers keep only the first 250 resource timings.
  performance.setResourceTimingBufferSize(10_000)
  window.frameWhen = (selector, text) =>
    new Promise((resolve) => {
      function look() {
        const found = [...document.querySelectorAll(selector)].find(
          (element) =>
            (!text || element.textContent.trim() === text) &&
            !element.disabled &&
            element.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
        )
        if (found) setTimeout(() => resolve(performance.now()))
        else requestAnimationFrame(look)
      }
      requestAnimationFrame(look)
    })
}
