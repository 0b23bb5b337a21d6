import { ref } from 'vue'
import { PRODUCTION_SERVERS, TEST_SERVERS } from '../buildSettings'
import { host } from '../host'
import { chooseServer } from './chooseServer'

/** The server's base address; without one, requests go to the page's own origin. */
export const HOSTDOMAIN = ref<string | null>(null)

/** Chooses the server for the typed entry domain, stores the entry and returns the stored form. */
export function setDbToken(entry: string | null | undefined) {
  if (!entry) return undefined
  const { stored, address } = chooseServer(entry, servers())
  HOSTDOMAIN.value = address
  localStorage.setItem('dbtoken', stored)
  return stored
}

/** The candidate servers, for as long as the organisation's server isn't known. */
export function servers() {
  return host().authkit().isTestMode ? TEST_SERVERS : PRODUCTION_SERVERS
}
