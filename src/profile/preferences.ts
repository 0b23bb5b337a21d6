import { shallowRef } from 'vue'
import { getLocationHierarchy } from '@/core/endpoints/places'
import * as preferences from '@/core/endpoints/preferences'
import type { StoredProfile } from '@/core/records/storedProfile'
import { UnknownOutcomeError } from '@/core/server/transport'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { signedInPerson } from '@/session/onOtherPerson'
import { lookUpOutcome } from '@/session/undone'
import { REVISION, upgradePreferences } from './upgradePreferences'

type Values = Record<string, unknown>

/** Maximum attempts of a save that conflicts (409) with another device's. */
const ATTEMPTS = 5

/**
 * The signed-in user's preferences. Changes apply at once, are saved to the server in the
 * background, and stay in local storage until the server confirms them.
 */
export function createPreferences() {
  const person = signedInPerson()
  const { userid } = useAuthkitStore()
  const pendingKey = `_upc_${person}`
  /** Pending changes that couldn't be written to local storage. */
  let unstored: Values = {}
  const values = shallowRef<Values>({ ...readLocalCopy(), ...readPending() })
  let hash = read('profile_hash')
  let saving: Promise<Values | undefined> | undefined
  let next: Promise<Values | undefined> | undefined

  /** Returns a deep copy. */
  function getValue<Value = unknown>(key: string) {
    return structuredClone(values.value[key]) as Value | undefined
  }

  /**
   * Applies the value at once and resolves when the save attempt ends. Rejects if the server
   * refuses the change. Without a connection, the change is sent with the next save or start-up.
   */
  async function setKey(key: string, value: unknown) {
    const copy: unknown = JSON.parse(JSON.stringify(value ?? null))
    values.value = { ...values.value, [key]: copy }
    writePending({ ...readPending(), [key]: copy })
    await saveUserProfile()
  }

  /**
   * Like `setKey`, but resolves only once the server has the value. Otherwise it reverts the value
   * and rejects.
   */
  async function saveKey(key: string, value: unknown) {
    const { [key]: former } = values.value
    const isWanted = (stored: unknown) => JSON.stringify(stored) === JSON.stringify(value)
    try {
      await setKey(key, value)
      if (!(key in readPending())) return
    } catch (error) {
      takeBack(key, former)
      throw error
    }
    takeBack(key, former)
    // The save may have succeeded with only its response lost, so check the server's copy.
    await lookUpOutcome(readServerCopy)
    if (!isWanted(values.value[key])) throw new UnknownOutcomeError(`“${key}” may not be saved`)
  }

  function takeBack(key: string, former: unknown) {
    const { [key]: _, ...others } = readPending()
    writePending(others)
    values.value = { ...values.value, [key]: former }
  }

  /** One save at a time: what changes meanwhile goes out together with the next one. */
  function saveUserProfile(): Promise<Values | undefined> {
    if (!saving) {
      saving = save().finally(() => (saving = undefined))
      return saving
    }
    next ??= saving
      .catch(() => {})
      .then(() => {
        next = undefined
        return saveUserProfile()
      })
    return next
  }

  async function save() {
    try {
      return await send()
    } catch (error) {
      if (error instanceof Response) throw error
      console.warn('The preferences wait for their next save', error)
      return undefined
    }
  }

  async function send() {
    for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
      checkSession()
      const sent = readPending()
      const response = await preferences.saveUserProfile({
        profile_hash: hash ?? '',
        profile_value: JSON.stringify({ ...values.value, ...sent }),
        revision: REVISION,
      })
      if (response.status === 409) {
        await readServerCopy()
        continue
      }
      if (response.status >= 400 && response.status < 500) throw response
      const answer: StoredProfile = await response.json()
      if (!response.ok || !answer.profile_hash) throw new Error(`Status ${response.status}`)
      checkSession()
      const isSaved = ([key, value]: [string, unknown]) =>
        key in sent && JSON.stringify(value) === JSON.stringify(sent[key])
      const others = Object.entries(readPending()).filter((change) => !isSaved(change))
      writePending(Object.fromEntries(others))
      await take(answer)
      return values.value
    }
    throw new Error('Other devices keep changing them')
  }

  async function readServerCopy() {
    const answer = await preferences.getUserProfile()
    checkSession()
    return take(answer)
  }

  /** Stores and applies the server's copy. Returns whether it has an older revision. */
  async function take(answer: StoredProfile) {
    const stored: Values = { ...JSON.parse(answer.profile_value || '{}'), uid: userid }
    hash = answer.profile_hash
    write('profile_value', JSON.stringify(stored))
    write('profile_hash', hash)
    return adopt(stored)
  }

  async function adopt(stored: Values) {
    const loadHierarchy = () => getLocationHierarchy()
    const isOld = stored.r !== REVISION
    const upgraded = isOld ? await upgradePreferences(stored, loadHierarchy) : stored
    values.value = { ...upgraded, uid: userid, r: REVISION, ...readPending() }
    return isOld
  }

  /** Syncs with the server at start-up. `profile_hash` is the server's hash from the sign-in. */
  async function validateProfile(profile_hash?: string) {
    const copy = readLocalCopy()
    const isUpToDate = copy && hash === profile_hash
    const isOld = await (isUpToDate ? adopt(copy) : readServerCopy())
    if (isOld) await saveUserProfile()
    else if (Object.keys(readPending()).length) saveUserProfile().catch(console.error)
  }

  function readLocalCopy() {
    const copy = readJson('profile_value')
    return copy && String(copy.uid ?? userid) === String(userid) ? copy : null
  }

  /**
   * Changes that the server hasn't confirmed; they override its values. Read from storage each
   * time, since other tabs add and save changes too.
   */
  function readPending(): Values {
    return { ...readJson(pendingKey), ...unstored }
  }

  function writePending(changes: Values) {
    const isKept = write(pendingKey, Object.keys(changes).length ? JSON.stringify(changes) : null)
    unstored = isKept ? {} : changes
  }

  /** Throws if the user has changed, so that one user's values never reach another's. */
  function checkSession() {
    if (!person || signedInPerson() !== person) throw new Error('The session has ended')
  }

  return {
    get profile_value() {
      return values.value
    },
    getValue,
    setKey,
    saveKey,
    saveUserProfile,
    validateProfile,
  }
}

function readJson(key: string): Values | null {
  try {
    return JSON.parse(read(key) ?? 'null')
  } catch {
    return null
  }
}

// Local storage may be blocked or full. The next start-up then loads from the server again.

function read(key: string) {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

function write(key: string, text: string | null) {
  try {
    if (text === null) localStorage.removeItem(key)
    else localStorage.setItem(key, text)
    return true
  } catch (error) {
    console.warn(`“${key}” could not be kept on this device`, error)
    return false
  }
}
