import { computed, proxyRefs } from 'vue'
import { createActor, fromPromise } from 'xstate'
import { useChart } from '@/core/useChart'
import { searchCollabGroups } from '@/core/endpoints/groups'
import { useContactsStore } from '@/people/contactsStore'
import { contactSearchMachine, type FoundContacts } from './contactSearchMachine'

export type ContactSearchState = ReturnType<typeof useContactSearch>

/** Search-as-you-type for people and, with `withGroups`, for groups. */
export function useContactSearch({
  withGroups,
  mostResults = 10,
}: {
  withGroups: boolean
  mostResults?: number
}) {
  async function find(text: string): Promise<FoundContacts> {
    const [groups, people] = await Promise.all([
      withGroups
        ? searchCollabGroups({
            search: { values: [text], fields: ['groupname'] },
            pageCount: mostResults,
            pageOffset: 0,
          })
        : [],
      useContactsStore().searchContacts({
        search: text,
        maxusers: mostResults,
        searchOnlySelectable: true,
      }),
    ])
    return { groups, people }
  }

  const actor = createActor(
    contactSearchMachine.provide({
      actors: { search: fromPromise(({ input }) => find(input)) },
    }),
  )
  const snapshot = useChart(actor)
  actor.start()

  const context = computed(() => snapshot.value.context)
  const found = computed(() => context.value.found)
  const isAnswered = computed(() => snapshot.value.matches({ open: 'idle' }) && !!found.value)

  return proxyRefs({
    isOpen: computed(() => snapshot.value.matches('open')),
    isSearching: computed(() => snapshot.value.matches({ open: 'searching' })),
    /** Undefined until the first results arrive. */
    found,
    /** False while a search is pending. */
    isAnswered,
    hasNoResults: computed(
      () => isAnswered.value && !found.value?.people.length && !found.value?.groups.length,
    ),
    searchValue: computed(() => context.value.searchValue),
    failure: computed(() =>
      snapshot.value.matches({ open: 'failed' }) ? context.value.error : undefined,
    ),
    open: () => actor.send({ type: 'FOCUS' }),
    close: () => actor.send({ type: 'FOCUS_OUT' }),
    change: (value: string) => actor.send({ type: 'SEARCH_VALUE_CHANGE', value }),
    retry: () => actor.send({ type: 'RETRY' }),
    cancel: () => actor.send({ type: 'CANCEL' }),
  })
}
