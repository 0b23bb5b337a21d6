import { defineStore } from 'pinia'
import { computed, nextTick, shallowRef, watch } from 'vue'
import { createActor, fromPromise, waitFor } from 'xstate'
import { resetCaches } from '@/core/caches/cacheResets'
import { useChart } from '@/core/useChart'
import { onPageEvent } from '@/core/onPageEvent'
import { provideInPlace } from '@/core/provideInPlace'
import {
  currentRouteName,
  fetchPage,
  go,
  isOvertaken,
  pageThere,
  recognise,
} from '@/core/navigation'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useTeamsStore } from '@/session/teamsStore'
import { useGuiStore } from '@/ui/guiStore'
import { appMobileMachine, type Load } from './appMobileMachine'
import { fetchSignedInParts, type SignedInParts } from './fetchSignedInParts'
import { navigationTab } from '../navigationTab'
import {
  clearRestoreLink,
  routeOfLink,
  storedRestoreLink,
  storeRestoreLink,
} from '../routes/restoreLink'

const agenda = { name: 'authenticated.agenda' }

/** Emptied at logout, in this order. */
const cachingServices = [
  'userstatus',
  'user-avatar',
  'settings',
  'location-filters',
  'contacts',
  'header-date-manager',
  'new-reservation',
  'clipboard',
  'reservation-summary',
  'user',
  'server-reads',
  'location-info',
  'service-info',
  'summary-actions',
  'notifications',
  'intl',
  'toast',
  'slide-up-navigator',
  'reservation-panels',
  'work-preference',
  'home-page',
]

/** Runs the start-up, and afterwards handles opened links, restarts and the logout. */
export const useAppMobileStore = defineStore('app-mobile', () => {
  const actionUrl = shallowRef<string | null>(null)
  let listensForLinks = false
  let isFirstStart = true

  const load = (name: Load) =>
    fromPromise(async () => {
      const services = await fetchSignedInParts()
      await services.load(name, isAgendaFirst(services))
    })

  const statechart = createActor(
    provideInPlace(appMobileMachine, {
      actors: {
        awaitLogin: fromPromise(async () => {
          const { isTeams, getAuthToken, loadTeamsAppContext } = useTeamsStore()
          const authkit = useAuthkitStore()
          if (isTeams) await authkit.teamsLogin(getAuthToken, loadTeamsAppContext)
          else await authkit.authenticated_promise()
        }),
        handlePostLogin: fromPromise(async () => {
          const services = await fetchSignedInParts()
          const preferences = services.handlePostLogin()
          fetchFirstPage(services)
          await preferences
        }),
        loadUsersInfo: load('loadUsersInfo'),
        loadLocale: load('loadLocale'),
        loadFeatureFlags: load('loadFeatureFlags'),
        loadLookAndFeel: load('loadLookAndFeel'),
        initSettings: load('initSettings'),
        loadLanguages: load('loadLanguages'),
        transitionToRestore: fromPromise(transitionToRestore),
        transitionToStoredMobileLaunchPage: fromPromise(async () => {
          const name = (await fetchSignedInParts()).storedLaunchPage()
          if (!name) throw new Error('No launch page is chosen')
          await open({ name })
        }),
        transitionToAuthenticatedAgenda: fromPromise(() => open(agenda)),
      },
      actions: {
        addUrlOpeningListener: () => void listenForLinks(),
        setLaunchUrl: (_, { url }) => storeRestoreLink(url),
        clearLaunchUrl: clearRestoreLink,
      },
    }),
  )
  const state = useChart(statechart)
  watch(
    () => state.value.context.hasOpened,
    async (hasOpened) => {
      // Drop the unused responses that `index.html` prefetched; they would go stale.
      delete window.firstReads
      if (!hasOpened) return
      await nextTick()
      // Start the later loads once the first page has painted.
      setTimeout(() => ready().catch(console.warn), 300)
    },
  )
  // The router doesn't listen for hash changes before its first page, so handle them here. Not on
  // the sign-in pages, where Back may lead to a page that the previous user had open.
  onPageEvent(window, 'hashchange', () => {
    const { isSignedIn } = useAuthkitStore()
    const hasPage = !!currentRouteName()
    if (state.value.context.hasOpened || (hasPage && !isSignedIn)) return
    const route = location.hash.slice(1)
    if (route === '/logout' && isSignedIn && !hasPage) void logout()
    else openLink(route)
  })

  /** Resolves once the loads that the agenda needs are done. */
  async function loaded() {
    await waitFor(statechart, (next) => next.matches({ authenticated: 'loaded' }))
  }

  /** Resolves once the later loads, which other pages need, are done. A no-op before `loaded`. */
  async function ready() {
    if (!statechart.getSnapshot().matches({ authenticated: 'loaded' })) return
    await (await fetchSignedInParts()).loadRest()
  }

  /** Replaces the history entry of a sign-in page, or of an action link that Back would rerun. */
  async function open(to: Parameters<typeof go>[0]) {
    const from = currentRouteName()
    const replace = !from.startsWith('authenticated') || from === 'authenticated.action'
    try {
      await go(to, { replace })
    } catch (error) {
      // A newer navigation may have cancelled this one, and may still be pending.
      if (!isOvertaken(error)) throw error
      await pageThere()
    }
  }

  async function transitionToRestore() {
    const link = storedRestoreLink()
    const page = recognise(link)
    if (!page && !link.startsWith('fennoro://')) throw new Error('There is no page to restore')
    if (!page) actionUrl.value = link
    const former = currentRouteName()
    try {
      await open(page ?? agenda)
    } catch (error) {
      // A redirect to another page isn't a failure.
      if (currentRouteName() === former) throw error
    }
  }

  function firstPage({ storedLaunchPage }: SignedInParts) {
    const name = storedLaunchPage()
    return recognise(storedRestoreLink()) ?? (name ? { name } : agenda)
  }

  /**
   * Whether the agenda may open before the later loads are done. Not on wide screens, whose menus
   * need them, nor after a restart, since lazy components that have loaded don't wait again.
   */
  function isAgendaFirst(services: SignedInParts) {
    return isFirstStart && useGuiStore().isMobile && firstPage(services).name === agenda.name
  }

  function fetchFirstPage(services: SignedInParts) {
    const page = firstPage(services)
    if (page.name === agenda.name) services.readAgenda()
    if (!isAgendaFirst(services)) services.loadRest().catch(() => {})
    // A failure shows when the page is opened.
    fetchPage(page).catch(() => {})
  }

  async function listenForLinks() {
    if (useAuthkitStore().isWeb || listensForLinks) return
    listensForLinks = true
    try {
      const { onAppLink } = await import('../nativeShell')
      await onAppLink((url) => {
        if (routeOfLink(url)) openLink(url)
      })
    } catch (error) {
      console.error(error)
      listensForLinks = false
    }
  }

  function openLink(url: string) {
    statechart.send({ type: 'URL_REOPEN', url })
  }

  function takeActionUrl() {
    const url = actionUrl.value
    actionUrl.value = null
    return url
  }

  function resetAllCaches() {
    isFirstStart = false
    resetCaches(cachingServices)
    localStorage.removeItem('profile_hash')
    localStorage.removeItem('profile_value')
    statechart.send({ type: 'RE_INITIALIZE_APP' })
  }

  async function logout() {
    const authkit = useAuthkitStore()
    // Stop automatic check-in, so that the phone doesn't check in a signed-out user.
    if (!authkit.isWeb)
      await import('@/check-in/phoneOnly')
        .then(({ endAutoCheckIn }) => endAutoCheckIn())
        .catch(console.error)
    try {
      await authkit.doLogout()
    } catch (error) {
      // `SignedInOverlays` shows a dialog while `isLogoutFailed` is true.
      console.error(error)
      return
    }
    // A pending link was meant for the user who signed out.
    actionUrl.value = null
    resetAllCaches()
  }

  return {
    start: () => void statechart.start(),
    loaded,
    ready,
    /** The first page has opened; from then on, signed-in pages are rendered. */
    hasOpened: computed(() => state.value.context.hasOpened),
    /** The user has signed in, and the first page is still loading. */
    isPreparing: computed(
      () =>
        state.value.matches('authenticated') &&
        !state.value.context.hasOpened &&
        !state.value.hasTag('failed'),
    ),
    /** In per cent, in steps of ten. */
    loadingProgress: computed(
      () => Math.round((state.value.context.loadingProgress / 6) * 10) * 10,
    ),
    /** One of the loads has failed. */
    loadingError: computed(() => state.value.hasTag('loadingError')),
    /** Not even the agenda could be opened, or the sign-in or loading the preferences failed. */
    hasFailed: computed(() => state.value.hasTag('failed')),
    /** The entry of `NAVIGATION_TABS` that stands for the page on screen. */
    tabNavigationActiveTab: computed(() => navigationTab(currentRouteName())),
    retry: () => statechart.send({ type: 'RETRY' }),
    cancelLoading: () => statechart.send({ type: 'CANCEL_LOADING' }),
    resetPath: () => statechart.send({ type: 'RESET_PATH' }),
    openLink,
    /** The pending custom-scheme link. Null while navigating, which would close its panels. */
    actionUrl: computed(() =>
      state.value.matches({ authenticated: { loaded: 'transitioned' } }) ? actionUrl.value : null,
    ),
    takeActionUrl,
    reInitializeApp: resetAllCaches,
    logout,
  }
})
