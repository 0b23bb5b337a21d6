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

/** Data passed to a page in addition to its URL. */
export interface PageData {
  reservation?: ReservationOccurrence
  /** Unsaved changes to it. */
  changes?: Partial<ReservationOccurrence>
  /** When its form was first opened (ms). By this, the form finds its own saves after a reload. */
  openedAt?: number
  /** The booking form that the reservation was started with. */
  formId?: number | null
  /** The search in which its places were found. */
  lastSearchInfo?: LastSearchInfo
}

let router: Router | undefined
let pageData: PageData = {}
let isOwnStep = false
let laterRoutes: readonly RouteRecordRaw[] = []

/**
 * Called at boot, so that stores and statecharts can navigate. The `later` routes are added on
 * first use, because compiling all paths would delay the sign-in page.
 */
export function provideRouter(given: Router, later: readonly RouteRecordRaw[] = []) {
  router = given
  laterRoutes = fetchedPages(later)
}

/** Returns whether any routes were added. */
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
 * Navigates, and resolves once the target page is the current one. Rejects if the navigation is
 * aborted, redirected or fails; `router.push` resolves for the first two. With `isLink`, a changed
 * form asks before it is left.
 */
export async function go(
  to: RouteLocationRaw,
  {
    replace = false,
    isLink = false,
    data = {},
  }: { replace?: boolean; isLink?: boolean; data?: PageData } = {},
) {
  pageData = data
  const { currentRoute, push, replace: swap } = theRouter()
  const target = resolve(to)
  isOwnStep = !isLink
  const failure = await (replace ? swap(to) : push(to)).finally(() => (isOwnStep = false))
  if (failure && !isNavigationFailure(failure, NavigationFailureType.duplicated)) throw failure
  if (currentRoute.value.path !== target.path) {
    throw new Error(`${target.path} led to ${currentRoute.value.path}`)
  }
}

/** Whether the application itself changes the page, as after a save, and not a link. */
export function isGoing() {
  return isOwnStep
}

/** Whether a navigation was cancelled by a newer one. */
export function isOvertaken(failure: unknown) {
  return isNavigationFailure(failure, NavigationFailureType.cancelled)
}

/** Resolves once the router's initial navigation is done. */
export function pageThere() {
  return theRouter().isReady()
}

let latestWish: symbol | undefined

/**
 * Call before loading data for a navigation. The returned function says whether to go ahead
 * afterwards: false if the path has changed or `noteWish` was called again meanwhile.
 */
export function noteWish() {
  const mine = (latestWish = Symbol())
  const currentPath = () => router?.currentRoute.value.path
  const path = currentPath()
  return () => mine === latestWish && path === currentPath()
}

/** Returns the data passed to `go` and clears it; after a reload or Back there is none. */
export function takePageData() {
  const data = pageData
  pageData = {}
  return data
}

/** Prefetches a route's components, so that the page opens at once. */
export async function fetchPage(to: RouteLocationRaw) {
  await loadRouteLocation(resolve(to))
}

/** The route that a path matches, or undefined if there is none. */
export function recognise(address: string): RouteLocationResolved | undefined {
  if (!address.startsWith('/')) return undefined
  const target = resolve(address)
  return target.name && target.name !== 'not-found' ? target : undefined
}

/** The name of the page on screen, such as "authenticated.agenda". */
export function currentRouteName() {
  return String(router?.currentRoute.value.name ?? '')
}
