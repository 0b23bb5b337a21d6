import { watch } from 'vue'
import { useAuthkitStore } from './sign-in/authkitStore'
import { personKey } from './sign-in/personKey'

/** A key for the signed-in user and their organisation; empty when signed out. */
export function signedInPerson() {
  return personKey(useAuthkitStore().authData)
}

/**
 * Calls `forget` when the user or organisation differs from that of the previous sign-in. For state
 * that survives a logout so that the same user gets it back.
 */
export function onOtherPerson(forget: () => void) {
  let last = signedInPerson()
  watch(
    signedInPerson,
    (person) => {
      if (!person || person === last) return
      last = person
      forget()
    },
    // Synchronous, so that it runs before the new user's first request.
    { flush: 'sync' },
  )
}

/**
 * Calls `forget` on every sign-in and sign-out, including one forced by the server, so that one
 * user's error messages aren't shown to the next.
 */
export function onSignInOrOut(forget: () => void) {
  watch(signedInPerson, forget, { flush: 'sync' })
}
