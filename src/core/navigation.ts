import {
  isNavigationFailure,
  loadRouteLocation,
  NavigationFailureType,
  type RouteLocationRaw,
  type RouteLocationResolved,
  type Router,
  type RouteRecordRaw,
} from 'vue-router'
import { fetchedPages } from './fetchedPages'
import type { LastSearchInfo } from './records/places/locationSearch'
import type { ReservationOccurrence } from './records/reservations/reservation'

/** What a page can be given beside its address. */
export interface PageData {
  reservation?: ReservationOccurrence
  /** Unsaved changes to it. */
  changes?: Partial<ReservationOccurrence>
  /** The booking form with which it was begun. */
  formId?: number | null
  /** The search in which its places were found. */
  lastSearchInfo?: LastSearchInfo
}

let router: Router | undefined
let pageData: PageData = {}
let laterRoutes: readonly RouteRecordRaw[] = []

/**
 * Boot hands the router in, so that stores and statecharts can change the page. The later routes are
 * added when one of them is first asked for: working out all addresses would hold up the sign-in page.
 */
export function provideRouter(given: Router, later: readonly RouteRecordRaw[] = []) {
  router = given
  laterRoutes = fetchedPages(later)
}

/** True when there were any. */
export function addLaterRoutes() {
  const added = laterRoutes
  laterRoutes = []
  for (const route of added) theRouter().addRoute(route)
  return added.length > 0
}

function resolve(to: RouteLocationRaw) {
  const isKnown = typeof to === 'object' && 'name' in to && to.name && theRouter().hasRoute(to.name)
  if (!isKnown) addLaterRoutes()
  return theRouter().resolve(to)
}

function theRouter() {
  if (!router) throw new Error('There is no router yet')
  return router
}

/**
 * Opens a page. Resolves once it is really there, and rejects when the change was refused, led
 * elsewhere or failed: a push of the router itself resolves in all these cases.
 */
export async function go(
  to: RouteLocationRaw,
  { replace = false, data = {} }: { replace?: boolean; data?: PageData } = {},
) {
  pageData = data
  const { currentRoute, push, replace: swap } = theRouter()
  const target = resolve(to)
  const failure = await (replace ? swap(to) : push(to))
  if (failure && !isNavigationFailure(failure, NavigationFailureType.duplicated)) throw failure
  if (currentRoute.value.path !== target.path) {
    throw new Error(`${target.path} led to ${currentRoute.value.path}`)
  }
}

/** Whether a page didn't open because another one was asked for after it. */
export function isOvertaken(failure: unknown) {
  return isNavigationFailure(failure, NavigationFailureType.cancelled)
}

/** Resolves once there is any page. */
export function pageThere() {
  return theRouter().isReady()
}

let latestWish: symbol | undefined

/**
 * Notes that somebody wants to be led to what has yet to be read. The answer tells whether that still
 * holds once it is here: they may have gone elsewhere by then, or want something else.
 */
export function noteWish() {
  const mine = (latestWish = Symbol())
  const currentPath = () => router?.currentRoute.value.path
  const path = currentPath()
  return () => mine === latestWish && path === currentPath()
}

/** What the page that opens was given; only once, since a reload or the way back give nothing. */
export function takePageData() {
  const data = pageData
  pageData = {}
  return data
}

/** Fetches what a page consists of, so that it opens at once. */
export async function fetchPage(to: RouteLocationRaw) {
  await loadRouteLocation(resolve(to))
}

/** The page that an address names, or nothing when it names none. */
export function recognise(address: string): RouteLocationResolved | undefined {
  if (!address.startsWith('/')) return undefined
  const target = resolve(address)
  return target.name && target.name !== 'not-found' ? target : undefined
}

/** The name of the page on screen, such as "authenticated.agenda". */
export function currentRouteName() {
  return String(router?.currentRoute.value.name ?? '')
}
