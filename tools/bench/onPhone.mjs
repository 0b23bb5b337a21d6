const WAIT = 60_000
/** A busy machine may end a browser. */
const ATTEMPTS = 3

/** What the first person's browser keeps, by the client's address. */
const storages = new Map()

/**
 * Lets `use` work on a phone that has never seen the client: a slow processor and, unless told
 * otherwise, a slow network. With `signedIn`, its browser has the first person's session and
 * preferences; with `wasHere` also the client's files. `openPage` opens further pages like the first.
 * If the browser breaks down, all starts again with another one.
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
    // After work the agenda has another order, so the phone is where it is morning.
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
  // Browsers take half as long again over long answers while somebody listens.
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

/** Its sign is the other way round than one would think. */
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

/** Until the preferences are, such as the page to start with. */
export async function untilSaved(page) {
  await page.waitForTimeout(2000)
  await page.waitForFunction(
    () =>
      localStorage.getItem('profile_hash') &&
      !Object.keys(localStorage).some((key) => key.startsWith('_upc_')),
  )
}

/**
 * Runs in the page, before its own scripts: tells when an element that fits has been painted, and the
 * page is free again. `text` is all that the element says.
 */
function addFrameWhen() {
  // Past 250 requests, browsers would leave out when the later ones were answered.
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
