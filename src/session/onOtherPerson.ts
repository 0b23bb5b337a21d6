import { watch } from 'vue'
import { useAuthkitStore } from './sign-in/authkitStore'
import { personKey } from './sign-in/personKey'

/** Who is signed in and in which organisation, as one text; empty while nobody is. */
export function signedInPerson() {
  return personKey(useAuthkitStore().authData)
}

/**
 * Runs when somebody else has signed in than the last time, or in another organisation: for what
 * outlasts a logout, so that the same person finds it again.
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
    // Before the new person's first read.
    { flush: 'sync' },
  )
}

/**
 * Runs whenever somebody signs in or out, or is signed out by the server: what fails meanwhile is told
 * to nobody after them.
 */
export function onSignInOrOut(forget: () => void) {
  watch(signedInPerson, forget, { flush: 'sync' })
}
