/*
 * Tests the preference store from sign-in to saving, against a demo server whose answers to single
 * endpoints can be replaced by `serve`. Most tests begin with `serveDemo`, then `start`, which
 * must come in that order, and then change a preference and look at the value held, at the
 * requests sent or at the server's copy. A second device or tab is played by `reload`, with local
 * storage cleared or kept. Objects taken from the stores before a `reload` stay usable, which lets
 * one test drive two devices side by side.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getLocationHierarchy } from '@/core/endpoints/places'
import { getUserProfile, saveUserProfile } from '@/core/endpoints/preferences'
import { serve, serveDemo, type AskedRequest } from '@/core/testing'
import { VIEW_TYPE } from './userPreferences'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useGuiStore } from '@/ui/guiStore'
import { useUserProfileStore } from './userProfileStore'

const SAVE = 'SaveUserProfile'

/** Signs in and loads the preferences, as start-up does. */
async function start(name?: string, organisation?: string) {
  const { profile_hash } = await signInToDemo(name, organisation)
  const store = useUserProfileStore()
  // The hash from sign-in lets the store tell whether the copy in local storage is still current,
  // so the preferences need not be fetched at each start.
  await store.profile.validateProfile(profile_hash)
  return store
}

/** Simulates a page reload: local storage stays, the stores are recreated. */
function reload() {
  setActivePinia(createPinia())
}

async function serverCopy() {
  return JSON.parse((await getUserProfile()).profile_value)
}

function sentValues({ body }: AskedRequest) {
  // The preferences travel as a JSON string inside the JSON body, hence a second parse.
  return JSON.parse((body as { profile_value: string }).profile_value)
}

test('a preference holds at once and follows the person to other devices', async () => {
  await serveDemo()
  const first = await start()
  expect(first.weekStartDayIndex).toBe(1)
  const days = [1, 2]
  const saved = first.profile.setKey('fDOW', 0)
  const listSaved = first.profile.setKey('list', days)
  // Changing the array after it was handed over, and again after reading it back, must not reach
  // the stored value: the second device still has to see [1, 2].
  days.push(3)
  expect(first.weekStartDayIndex).toBe(0)
  first.profile.getValue<number[]>('list')?.push(4)
  await Promise.all([saved, listSaved])

  // With local storage gone, the second start can get the values only from the server.
  localStorage.clear()
  reload()
  const second = await start()
  expect(second.weekStartDayIndex).toBe(0)
  expect(second.profile.getValue('list')).toEqual([1, 2])
})

test('changes on two devices both survive', async () => {
  await serveDemo()
  const here = (await start()).profile
  await here.setKey('both', 'old')
  reload()
  const elsewhere = (await start()).profile
  await elsewhere.setKey('there', 1)
  await elsewhere.setKey('both', 'theirs')

  // This device still holds the state from before the other one saved. Its save has to merge:
  // `there` is added, and `both`, which was not changed here since, takes the other device's
  // value.
  await here.setKey('here', 2)
  expect(await serverCopy()).toMatchObject({ there: 1, here: 2, both: 'theirs' })
  expect(here.getValue('both')).toBe('theirs')
})

test('a server that always reports a conflict is not asked for ever', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  await serveDemo()
  const { profile } = await start()
  const saves = serve(SAVE, 409)
  // The change still resolves although no save succeeds; a rejection would fail the test here.
  await profile.setKey('a', 1)
  expect(saves.length).toBeGreaterThan(1)
  expect(saves.length).toBeLessThan(10)
})

test('saves go out one by one, the later ones together', async () => {
  await serveDemo()
  const { profile } = await start()
  // The placeholder is replaced as soon as the promise below is constructed, because its executor
  // runs at once.
  let answer: (response: Response) => void = () => {}
  const held = new Promise<Response>((resolve) => (answer = resolve))
  const echo = ({ body }: AskedRequest) => ({ ...(body as object), profile_hash: 'new' })
  // The first save hangs until `answer` is called; the next is accepted by returning what was sent
  // with a new hash.
  const saves = serve(SAVE, () => held, echo)

  const changes = [profile.setKey('a', 1), profile.setKey('b', 2), profile.setKey('c', 3)]
  await vi.waitFor(() => expect(saves).toHaveLength(1))
  // The answer knows only `a`. The changes to `b` and `c`, made while it was under way, must
  // outlive it and go out together, which makes two requests for three changes.
  answer(Response.json({ profile_hash: 'first', profile_value: '{"a":1}' }))
  await Promise.all(changes)
  expect(saves).toHaveLength(2)
  expect(sentValues(saves[1] as AskedRequest)).toMatchObject({ a: 1, b: 2, c: 3 })
})

test('what could not be saved waits for the same person, and for nobody else', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  await serveDemo()
  const store = await start()
  // A 503 counts as temporary: the change is kept and `setKey` resolves. A 400 is a refusal, so
  // the caller gets the error.
  serve(SAVE, 503)
  await store.profile.setKey('mLP', 'authenticated.week-view')
  serve(SAVE, 400)
  await expect(store.profile.setKey('fDOW', 0)).rejects.toHaveProperty('status', 400)

  // On the same page, without a reload: a colleague, and somebody with the same id elsewhere.
  const saves = serve(SAVE, 503)
  await start('admin')
  // The store is the same object as before, but its `profile` now belongs to the person who has
  // just signed in.
  expect(store.profile.getValue('mLP')).toBeUndefined()
  await start('employee', 'sso')
  expect(store.profile.getValue('mLP')).toBeUndefined()
  for (const save of saves) expect(sentValues(save)).not.toHaveProperty('mLP')

  reload()
  // The answer must be in place before `start`, since signing in again is what sends the waiting
  // changes, without any new call of `setKey`.
  const sent = serve(SAVE, 503)
  const again = await start()
  expect(again.profile.getValue('mLP')).toBe('authenticated.week-view')
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  expect(sentValues(sent[0] as AskedRequest)).toMatchObject({ mLP: expect.anything(), fDOW: 0 })
})

test('what waits in another tab is neither dropped nor taken back', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const demo = await serveDemo()
  const here = (await start()).profile
  // Simulates a second tab: its own stores, the same local storage.
  reload()
  const there = (await start()).profile
  // Hands the request on to the demo server. The body arrives parsed, so it is turned into JSON
  // again.
  const save = ({ url, method, headers, body }: AskedRequest) =>
    demo.fetch(new Request(url, { method, headers, body: JSON.stringify(body) }))
  // The two changes in the second tab fail and wait in the shared local storage; the save after
  // them gets through.
  serve(SAVE, 503, 503, save)
  await there.setKey('there', 1)
  await there.setKey('both', 'older')

  await here.setKey('both', 'newer')
  // The first tab's save also carries `there`, which waited in the other tab, while its own newer
  // value of `both` beats the waiting 'older'.
  expect(await serverCopy()).toMatchObject({ there: 1, both: 'newer' })
  // The second tab once held 'older' for `both`. Its next save must not bring that back.
  await there.setKey('later', 2)
  expect(await serverCopy()).toMatchObject({ there: 1, both: 'newer', later: 2 })
})

test('whoever waits for a save is told, unless only its answer got lost', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const demo = await serveDemo()
  const { profile } = await start()
  await profile.setKey('a', 'old')
  serve(SAVE, 503)
  // Unlike `setKey`, which resolves on a 503, `saveKey` rejects and the former value returns.
  await expect(profile.saveKey('a', 'new')).rejects.toThrow('may not be saved')
  expect(profile.getValue('a')).toBe('old')

  // The server stores the change but its answer is lost on the way. `saveKey` has to notice that
  // the value did arrive, and resolve.
  serve(SAVE, async ({ url, method, headers, body }: AskedRequest) => {
    await demo.fetch(new Request(url, { method, headers, body: JSON.stringify(body) }))
    return new Response('<html>Bad gateway</html>', { status: 502 })
  })
  await profile.saveKey('a', 'new')
  expect(profile.getValue('a')).toBe('new')
})

test('an answer to a former session changes nothing', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  await serveDemo()
  const { profile } = await start()
  let answer: (response: Response) => void = () => {}
  const saves = serve(SAVE, () => new Promise((resolve) => (answer = resolve)))
  const change = profile.setKey('secret', 1)
  await vi.waitFor(() => expect(saves).toHaveLength(1))
  await signInToDemo('admin')
  // Removed after the other person has signed in, so that a copy written by the late answer would
  // show up.
  localStorage.removeItem('profile_value')
  answer(Response.json({ profile_hash: 'x', profile_value: '{"secret":1}' }))
  await change
  expect(localStorage.getItem('profile_value')).toBeNull()
})

test('a start asks for the preferences only when they have changed', async () => {
  await serveDemo()
  const { profile } = await start()
  await profile.setKey('a', 1)
  reload()
  // A request for the preferences would fail and be counted here; the local copy with a matching
  // hash makes it needless.
  const reads = serve('GetUserProfile', 500)
  expect((await start()).profile.getValue('a')).toBe(1)
  expect(reads).toHaveLength(0)
})

test('older preferences are brought up to date once', async () => {
  await serveDemo()
  await signInToDemo()
  // `pids` lists the places above a place. The first one found serves as the group, and `below`
  // collects everything under it.
  const group = (await getLocationHierarchy()).find(({ pids }) => pids.length)?.pids[0]
  const below = (await getLocationHierarchy())
    .filter(({ pids }) => group && pids.includes(group))
    .map(({ id }) => id)
  const { profile_hash } = await getUserProfile()
  // Revision 1 with a whole branch selected: the group and all below it stay in the list, but the
  // group's id turns from text into a number. The null filter must be skipped without an error.
  const old = { r: 1, cfk: { locationfilter: [String(group), ...below] }, cfk2: null }
  await saveUserProfile({ profile_hash, profile_value: JSON.stringify(old) })

  const { profile } = await start()
  const upgraded = await serverCopy()
  expect(upgraded.r).toBe(2)
  expect(upgraded.cfk.locationfilter).toEqual([group, ...below])
  expect(profile.getValue('cfk')).toEqual(upgraded.cfk)

  const saves = serve(SAVE, 500)
  reload()
  await start()
  expect(saves).toHaveLength(0)
})

test('filters that only this device knew are taken over; broken ones are left', async () => {
  await serveDemo()
  await signInToDemo()
  const { profile_hash } = await getUserProfile()
  // Without `r` the preferences count as older than revision 1, which is when the filters in local
  // storage are read.
  await saveUserProfile({ profile_hash, profile_value: '{}' })
  localStorage.setItem('filterObject1', '{"values":{"locationfilter":[5]}}')
  localStorage.setItem('filterObject2', 'broken')
  const { profile } = await start()
  // Taking over the filter of form 1 also creates an empty default filter, `cfk`. The text
  // 'broken' can't be parsed, so form 2 gets no key.
  expect(profile.profile_value).toMatchObject({ cfk: {}, cfk1: { locationfilter: [5] }, r: 2 })
  expect(profile.profile_value).not.toHaveProperty('cfk2')
})

test('choices of phones and of wide screens are kept apart', async () => {
  await serveDemo()
  const store = await start()
  useGuiStore().isMobile = true
  await store.updateMapPreference(VIEW_TYPE.MAP_VIEW)
  useGuiStore().isMobile = false
  await store.updateMapPreference(VIEW_TYPE.LIST_VIEW)
  expect(store.profile.profile_value).toMatchObject({
    mSMVWF: true,
    search_displaymap_for_edit: false,
  })
  // The value is already false, so nothing may be sent. The first false was saved, because an
  // unset preference is undefined and differs from it.
  const saves = serve(SAVE, 500)
  await store.updateMapPreference(VIEW_TYPE.LIST_VIEW)
  expect(saves).toHaveLength(0)
})
