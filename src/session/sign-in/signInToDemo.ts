import * as signIn from '@/core/endpoints/signIn'
import { provideHost } from '@/core/host'
import { useAuthkitStore } from './authkitStore'

/**
 * For tests that have called `serveDemo`: signs a person in, "employee", "scheduler" or "admin", as
 * the sign-in pages would leave them.
 */
export async function signInToDemo(name = 'employee', organisation = 'demo') {
  provideHost({ authkit: useAuthkitStore })
  // Before the wait: a late action of the previous test's stores makes their Pinia the active one.
  const authkit = useAuthkitStore()
  const login = await signIn.login({
    entryDomain: organisation,
    email: `${name}@demo.example`,
    password: 'demo',
    timezone: '',
    locale: 'en',
    cookieduration: 1,
  })
  authkit.authData = login
  return login
}

/** For tests: leaves the session as it is after the server has ended it. */
export function endDemoSession() {
  const authkit = useAuthkitStore()
  authkit.hasSessionEnded = true
  authkit.authData = {}
}
