import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, vi } from 'vitest'
import { page, type Locator } from 'vitest/browser'
import { createApp, h, type App, type Component } from 'vue'
import { createMemoryHistory, createRouter, type RouteRecordRaw } from 'vue-router'
import type { DemoOptions, DemoServer } from '../../demo/server'
import { provideRouter } from './navigation'
import { HOSTDOMAIN } from './server/hostDomain'
import { resetReads } from './server/readResets'

/** A recorded request, for assertions. */
export interface AskedRequest {
  url: string
  method: string
  headers: Headers
  /** The parsed JSON body, or its text when it is not JSON. */
  body: unknown
}

/** A body to answer with, a number for a failing status, or a function that decides. */
type Answer = unknown

interface Served {
  path: string
  answers: Answer[]
  requests: AskedRequest[]
}

let served: Served[] = []
let demo: DemoServer | undefined
let apps: App[] = []

/** Run after each new Pinia is created, to prepare its stores. The test set-up adds to this. */
export const freshServicesHooks: (() => void)[] = []

function freshServices() {
  HOSTDOMAIN.value = null
  resetReads({ all: true })
  const pinia = createPinia()
  setActivePinia(pinia)
  for (const prepare of freshServicesHooks) prepare()
  return pinia
}

beforeEach(() => {
  freshServices()
})

afterEach(() => {
  for (const app of apps) app.unmount()
  apps = []
  served = []
  demo = undefined
  document.body.replaceChildren()
  localStorage.clear()
  sessionStorage.clear()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Shows a component with fresh services and a router of its own. Props may hold listeners
 * (`onClose`), slots are functions as in a render function.
 */
export async function show(
  component: Component,
  props: Record<string, unknown> = {},
  slots: Record<string, (scope: never) => unknown> = {},
  routes: RouteRecordRaw[] = [],
): Promise<Locator> {
  const container = document.body.appendChild(document.createElement('div'))
  // Gives the locator a stable selector that doesn't depend on the text shown.
  container.dataset.testid = `shown-${apps.length}`
  const app = createApp({ render: () => h(component, props, slots) })
  const pinia = freshServices()
  const empty = { render: () => null }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [...routes, { path: '/:rest(.*)*', component: empty }],
  })
  provideRouter(router)
  app.use(pinia).use(router).mount(container)
  apps.push(app)
  await router.isReady()
  return page.elementLocator(container)
}

/** Fails on any accessibility violation that axe finds. */
export async function expectAccessible(shown: Locator) {
  const { default: axe } = await import('axe-core')
  await endOfFades()
  const { violations } = await axe.run(shown.element(), {
    // Accessible names are often longer than the visible text: "Friday 25" for "F 25", a full name
    // for initials.
    rules: { 'label-content-name-mismatch': { enabled: false } },
  })
  const faults = violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${id}: ${html}\n${failureSummary}`),
  )
  expect(faults).toEqual([])
}

/** Waits for animations to end: half-faded text would fail the contrast check. */
async function endOfFades() {
  // Vue starts a transition within two frames.
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
  const fades = document
    .getAnimations()
    .filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity)
  await Promise.allSettled(fades.map(({ finished }) => finished))
}

/**
 * Stubs requests whose path ends in `path` with `answers`, in order; the last one repeats. Returns
 * the list of recorded requests, which grows as they come in.
 */
export function serve(path: string, ...answers: Answer[]): AskedRequest[] {
  const requests: AskedRequest[] = []
  served.unshift({ path: path.toLowerCase(), answers, requests })
  vi.stubGlobal('fetch', fakeFetch)
  return requests
}

/** Lets the demo organisation answer whatever `serve` does not. */
export async function serveDemo(options?: DemoOptions): Promise<DemoServer> {
  const { createDemoServer } = await import('../../demo/server')
  demo = createDemoServer(options)
  vi.stubGlobal('fetch', fakeFetch)
  return demo
}

async function fakeFetch(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const request = new Request(input, init)
  const path = new URL(request.url).pathname.toLowerCase()
  const match = served.find((entry) => path.endsWith(entry.path))
  if (!match) {
    if (demo) return demo.fetch(request)
    return Response.json({ message: `No answer prepared for ${path}` }, { status: 404 })
  }
  const text = await request.text()
  const asked = {
    url: request.url,
    method: request.method,
    headers: request.headers,
    body: parse(text),
  }
  match.requests.push(asked)
  const answer = match.answers.length > 1 ? match.answers.shift() : match.answers[0]
  const result = typeof answer === 'function' ? await unlessAborted(answer(asked), request) : answer
  if (result instanceof Response) return result.clone()
  if (typeof result === 'number')
    return Response.json({ message: `Status ${result}` }, { status: result })
  return result === undefined ? new Response(null) : Response.json(result)
}

function unlessAborted(answer: unknown, { signal }: Request) {
  return new Promise((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason))
    Promise.resolve(answer).then(resolve, reject)
  })
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
