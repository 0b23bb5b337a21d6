import { defineStore } from 'pinia'

/** What is used of the Microsoft Teams client library. */
export interface TeamsLibrary {
  app: {
    initialize(): Promise<void>
    isInitialized(): boolean
    notifyAppLoaded(): void
    notifySuccess(): void
    getContext(): Promise<TeamsContext>
  }
  authentication: { getAuthToken(options: object): Promise<string> }
}

export interface TeamsContext {
  app: { locale: string }
}

/** The bridge to Microsoft Teams. Only the Teams start page loads the library. */
export const useTeamsStore = defineStore('teams', () => {
  const library = (globalThis as { microsoftTeams?: TeamsLibrary }).microsoftTeams
  const isTeams = !!library

  function isInitialized() {
    return library?.app.isInitialized() ?? false
  }

  async function initialize() {
    if (!library) throw undefined
    if (!isInitialized()) await library.app.initialize()
  }

  /** Teams shows its own loading indicator over the tab until this is called. */
  function notifySuccess() {
    library?.app.notifyAppLoaded()
    library?.app.notifySuccess()
  }

  async function loadTeamsAppContext() {
    if (!library || !isInitialized()) throw undefined
    return library.app.getContext()
  }

  /** The single sign-on token; nothing when Teams gives none. */
  async function getAuthToken() {
    try {
      await initialize()
      notifySuccess()
      return await library?.authentication.getAuthToken({})
    } catch (error) {
      console.error(error)
      return undefined
    }
  }

  return { isTeams, isInitialized, initialize, notifySuccess, loadTeamsAppContext, getAuthToken }
})
