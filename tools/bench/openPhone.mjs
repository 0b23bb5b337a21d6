const WAIT = 60_000

/**
 * A phone that has never seen the client: a slow processor and, unless told otherwise, a slow
 * network. With `signedIn`, its browser still has the first person's session.
 */
export async function openPhone(
  { address, launch },
  { signedIn = false, slowNetwork = true } = {},
) {
  // A browser of its own each time: nothing is cached, compiled or connected yet.
  const browser = await launch()
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    // Where the first person lives.
    timezoneId: 'Europe/London',
  })
  if (signedIn) {
    const { origin } = new URL(address)
    await context.request.post(`${origin}/Services/UsersWS.svc/Login`, {
      data: { dbtoken: 'demo', usernameOrEmail: 'employee@demo.example', password: 'demo' },
    })
    await context.addInitScript(() => localStorage.setItem('dbtoken', 'demo'))
  }
  await context.addInitScript(addFrameWhen)

  const page = await context.newPage()
  page.setDefaultTimeout(WAIT)
  const devtools = await context.newCDPSession(page)
  await devtools.send('Network.enable')
  if (slowNetwork) {
    await devtools.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 150,
      downloadThroughput: 1_600_000 / 8,
      uploadThroughput: 750_000 / 8,
    })
  }
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return { page, devtools, close: () => browser.close() }
}

/**
 * Runs in the page, before its own scripts: tells when an element that fits has been painted, and the
 * page is free again. `text` is all that the element says.
 */
function addFrameWhen() {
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
