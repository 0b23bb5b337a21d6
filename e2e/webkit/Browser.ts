import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { createServer, type AddressInfo } from 'node:net'
import { expect } from '@playwright/test'

/** The key under which WebDriver names an element. */
const ELEMENT = 'element-6066-11e4-a52e-4f735466cecf'
export const PATIENCE = { timeout: 30_000 }

/** In pixels of the window. */
interface Point {
  x: number
  y: number
}

/** WebKitGTK on a screen of its own, driven by the standard WebDriver protocol. */
export class Browser {
  private constructor(
    private readonly driver: ChildProcess,
    private address: string,
  ) {}

  static async launch() {
    const port = await freePort()
    const screen = ['-a', '-s', '-screen 0 1600x1200x24']
    const driver = spawn('xvfb-run', [...screen, 'WebKitWebDriver', `--port=${port}`], {
      // In a process group, so that the screen and the browser can be ended with it.
      detached: true,
      stdio: 'ignore',
      // The sandbox can't be set up by root or in a container. Only our own pages are opened.
      env: { ...process.env, WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1' },
    })
    const browser = new Browser(driver, `http://127.0.0.1:${port}`)
    try {
      await expect(() => browser.send('status')).toPass(PATIENCE)
      const { sessionId } = await browser.send('session', { capabilities: {} })
      browser.address += `/session/${sessionId}`
      await browser.resize(1440, 1000)
      return browser
    } catch (error) {
      browser.close()
      throw error
    }
  }

  close() {
    const { pid, exitCode } = this.driver
    if (pid && exitCode === null) process.kill(-pid)
  }

  resize(width: number, height: number) {
    return this.send('window/rect', { x: 0, y: 0, width, height })
  }

  open(url: string) {
    return this.send('url', { url })
  }

  async screenshot() {
    return Buffer.from(await this.send('screenshot'), 'base64')
  }

  /** Runs a function in the page. It sees nothing of the test but its arguments. */
  run<Given extends unknown[], Result>(
    code: (...given: Given) => Result,
    ...args: Given
  ): Promise<Awaited<Result>> {
    return this.send('execute/sync', { script: `return (${code})(...arguments)`, args })
  }

  /** Waits for a visible element whose label or text fits. */
  async see(selector: string, name = /(?:)/) {
    await expect(() => this.find(selector, name)).toPass(PATIENCE)
  }

  /** Waits until it is there and nothing covers it. */
  async press(selector: string, name = /(?:)/) {
    await expect(async () => {
      await this.send(`element/${await this.find(selector, name)}/click`, {})
    }).toPass(PATIENCE)
  }

  async type(selector: string, text: string) {
    await this.see(selector)
    await this.send(`element/${await this.find(selector, /(?:)/)}/value`, { text })
  }

  /** Holds the mouse's button down along these points; at a single one, that is a click. */
  async drag(...points: Point[]) {
    const [first, ...further] = points.map(({ x, y }) => ({
      type: 'pointerMove',
      x: Math.round(x),
      y: Math.round(y),
      duration: 50,
    }))
    const [down, up] = ['pointerDown', 'pointerUp'].map((type) => ({ type, button: 0 }))
    await this.send('actions', {
      actions: [{ type: 'pointer', id: 'mouse', actions: [first, down, ...further, up] }],
    })
  }

  private async find(selector: string, name: RegExp): Promise<string> {
    const found = await this.run(
      (selector, name) =>
        [...document.querySelectorAll<HTMLElement>(selector)].find(
          (element) =>
            element.checkVisibility({ visibilityProperty: true }) &&
            !element.matches(':disabled') &&
            new RegExp(name).test(element.ariaLabel ?? element.textContent.trim()),
        ),
      selector,
      name.source,
    )
    if (!found) throw new Error(`The page shows no ${selector} named ${name}`)
    return Object(found)[ELEMENT]
  }

  private async send(path: string, body?: object) {
    const answer = await fetch(
      `${this.address}/${path}`,
      body && { method: 'POST', body: JSON.stringify(body) },
    )
    const { value } = await answer.json()
    if (!answer.ok) throw new Error(`WebKit, ${path}: ${value.error} ${value.message}`)
    return value
  }
}

async function freePort() {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  await once(server.close(), 'close')
  return port
}
