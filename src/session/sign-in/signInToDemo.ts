import * as signIn from '@/core/endpoints/signIn'
import { provideHost } from '@/core/host'
import { useAuthkitStore } from './authkitStore'

/**
 * For tests that have called `serveDemo`: signs in "employee", "scheduler" or "admin" without going
 * through the sign-in pages.
 */
export async function signInToDemo(name = 'employee', organisation = 'demo') {
  provideHost({ authkit: useAuthkitStore })
  // Get the store before awaiting: a late action from the previous test can reactivate its Pinia.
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

/** For tests: simulates the server ending the session. */
export function endDemoSession() {
  const authkit = useAuthkitStore()
  authkit.hasSessionEnded = true
  authkit.authData = {}
}
