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

/** Runs the start-up, and moves the whole application afterwards. */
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
      // What nobody has taken up by now is soon out of date.
      delete window.firstReads
      if (!hasOpened) return
      await nextTick()
      // What is on screen is drawn by then.
      setTimeout(() => ready().catch(console.warn), 300)
    },
  )
  // The router doesn't hear of it before there is a first page. On the sign-in pages it may be the way
  // back to what somebody else had open.
  onPageEvent(window, 'hashchange', () => {
    const isStarting = !!useAuthkitStore().token || !currentRouteName()
    if (isStarting && !state.value.context.hasOpened) openLink(location.hash.slice(1))
  })

  /** Resolves once the loads are done: what the agenda stands on is there then. */
  async function loaded() {
    await waitFor(statechart, (next) => next.matches({ authenticated: 'loaded' }))
  }

  /** After that, resolves once the rest is there, on which everything else stands. */
  async function ready() {
    if (!statechart.getSnapshot().matches({ authenticated: 'loaded' })) return
    await (await fetchSignedInParts()).loadRest()
  }

  /** There is no way back to the sign-in pages, nor to a link that acts whenever it is opened. */
  async function open(to: Parameters<typeof go>[0]) {
    const from = currentRouteName()
    const replace = !from.startsWith('authenticated') || from === 'authenticated.action'
    try {
      await go(to, { replace })
    } catch (error) {
      // Somebody has opened another page meanwhile, which may still be on its way.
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
      // A page may lead on to another one.
      if (currentRouteName() === former) throw error
    }
  }

  function firstPage({ storedLaunchPage }: SignedInParts) {
    const name = storedLaunchPage()
    return recognise(storedRestoreLink()) ?? (name ? { name } : agenda)
  }

  /**
   * Only then may anything be missing. Wide screens have menus around it that show more, and parts
   * that were drawn before a sign-out don't wait a second time.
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
    // A phone must not check in who has left it.
    if (!authkit.isWeb)
      await import('@/check-in/phoneOnly')
        .then(({ endAutoCheckIn }) => endAutoCheckIn())
        .catch(console.error)
    try {
      await authkit.doLogout()
    } catch (error) {
      // A dialog tells it, for as long as it is so.
      console.error(error)
      return
    }
    // It was for whoever was signed in.
    actionUrl.value = null
    resetAllCaches()
  }

  return {
    start: () => void statechart.start(),
    loaded,
    ready,
    /** The first page is there: from then on, pages are shown. */
    hasOpened: computed(() => state.value.context.hasOpened),
    /** Somebody has signed in, and the first page is on its way. */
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
    /** Not even the agenda could be opened, or there are no preferences to begin with. */
    hasFailed: computed(() => state.value.hasTag('failed')),
    /** The entry of `NAVIGATION_TABS` that stands for the page on screen. */
    tabNavigationActiveTab: computed(() => navigationTab(currentRouteName())),
    retry: () => statechart.send({ type: 'RETRY' }),
    cancelLoading: () => statechart.send({ type: 'CANCEL_LOADING' }),
    resetPath: () => statechart.send({ type: 'RESET_PATH' }),
    openLink,
    /** Held back until its page is there, which would close what the link opens. */
    actionUrl: computed(() =>
      state.value.matches({ authenticated: { loaded: 'transitioned' } }) ? actionUrl.value : null,
    ),
    takeActionUrl,
    reInitializeApp: resetAllCaches,
    logout,
  }
})
