/*
 * Looks up people and groups together while the user types. A change of the text sets the state at
 * once and starts the search after a pause, whereas calling `search` directly skips the pause.
 * Both share `latest`, which lets only the newest search write its results or its failure.
 */
import { useDebounceFn } from '@vueuse/core'
import { ref, shallowRef, watch } from 'vue'
import { searchCollabGroups } from '@/core/endpoints/groups'
import type { CollabGroup } from '@/core/records/collabGroup'
import { useContactsStore } from '@/people/contactsStore'
import { useUserStore } from '@/people/userStore'

/** How many people and how many groups are shown. */
const PAGE = 10
/** How long to wait for further letters, in milliseconds. */
const PAUSE = 500

/** People and groups whose name fits a text. */
export function useColleagueSearch() {
  const text = ref('')
  const state = ref<'idle' | 'searching' | 'found' | 'failed'>('idle')
  const people = shallowRef<number[]>([])
  const groups = shallowRef<CollabGroup[]>([])
  let latest: symbol | undefined

  async function search() {
    const mine = (latest = Symbol())
    const wanted = text.value.trim()
    // Blank text stops here, after `latest` was replaced, so an older request can't fill the lists
    // any more.
    if (!wanted) return
    state.value = 'searching'
    try {
      const [foundGroups, foundPeople] = await Promise.all([
        searchCollabGroups({
          search: { values: [wanted], fields: ['groupname'] },
          pageCount: PAGE,
        }),
        useContactsStore().searchContacts({
          search: wanted,
          maxusers: PAGE,
          searchOnlySelectable: true,
        }),
      ])
      if (mine !== latest) return
      groups.value = foundGroups
      // The user is removed after the server has limited the page, so fewer than 10 people may
      // remain.
      people.value = foundPeople
        .map(({ id }) => id)
        .filter((id) => id !== useUserStore().targetUserId)
      state.value = 'found'
    } catch (error) {
      if (mine !== latest) return
      console.error(error)
      state.value = 'failed'
    }
  }

  const searchSoon = useDebounceFn(search, PAUSE)
  watch(text, (now) => {
    // Without this, the answer for the previous text could still arrive during the pause and be
    // shown as found for the new one.
    latest = undefined
    state.value = now.trim() ? 'searching' : 'idle'
    void searchSoon()
  })

  return { text, state, people, groups, search }
}
