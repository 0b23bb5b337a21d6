import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { searchCollabGroups } from '@/core/endpoints/groups'
import type { Person } from '@/core/endpoints/people'
import type { CollabGroup } from '@/core/records/people/collabGroup'
import { useContactsStore } from '@/people/contactsStore'
import { useUserStore } from '@/people/userStore'

/** The page size, for groups and for people each. */
const PAGE = 10
/** Milliseconds from the first keystroke to the search; more typing doesn't restart the timer. */
const PAUSE = 500

export type FoundBySearch = CollabGroup | Person
type Kind = 'groups' | 'people'

interface Page {
  rows: FoundBySearch[]
  hasMore: boolean
}

const readers: Record<Kind, (text: string, page: number) => Promise<Page>> = {
  async groups(text, page) {
    const rows = await searchCollabGroups({
      search: { values: [text], fields: ['groupname'] },
      pageCount: PAGE,
      pageOffset: page * PAGE,
    })
    return { rows, hasMore: rows.length === PAGE }
  },
  /** The server can't page people, so each request includes the earlier pages. */
  async people(text, page) {
    const maxusers = (page + 1) * PAGE
    const search = { search: text, maxusers, searchOnlySelectable: true }
    const rows = await useContactsStore().searchContacts(search)
    return {
      rows: rows.filter(({ id }) => id !== useUserStore().targetUserId),
      hasMore: rows.length >= maxusers,
    }
  },
}

export function isGroup(found: FoundBySearch): found is CollabGroup {
  return 'collabgroupid' in found
}

function keyOf(found: FoundBySearch) {
  return isGroup(found) ? `group ${found.collabgroupid}` : `person ${found.id}`
}

/** Groups and people whose names fit a text, a page of both at a time. */
export function useColleagueSearch() {
  const text = ref('')
  const wanted = computed(() => text.value.trim())
  const state = ref<'idle' | 'searching' | 'found'>('idle')
  const isReading = ref(false)
  const results = shallowRef<readonly FoundBySearch[]>([])
  /** Index of the first result of the latest page. */
  const firstNew = ref(0)
  const next = shallowRef<Partial<Record<Kind, number>>>({})
  const failures = shallowRef<{ kind: Kind; error: unknown }[]>([])
  let latest = Symbol()
  let timer: ReturnType<typeof setTimeout> | undefined

  async function read(kinds: Kind[]) {
    const mine = (latest = Symbol())
    isReading.value = true
    failures.value = []
    const pages = await Promise.allSettled(
      kinds.map((kind) => readers[kind](wanted.value, next.value[kind] ?? 0)),
    )
    if (mine !== latest) return
    const known = new Set(results.value.map(keyOf))
    const found: FoundBySearch[] = []
    const following = { ...next.value }
    kinds.forEach((kind, index) => {
      const page = pages[index]
      if (page?.status === 'rejected') {
        failures.value = [...failures.value, { kind, error: page.reason }]
      } else if (page) {
        found.push(...page.value.rows.filter((row) => !known.has(keyOf(row))))
        following[kind] = page.value.hasMore ? (next.value[kind] ?? 0) + 1 : undefined
      }
    })
    next.value = following
    firstNew.value = results.value.length
    results.value = [...results.value, ...found]
    isReading.value = false
    state.value = 'found'
  }

  function start() {
    timer = undefined
    results.value = []
    next.value = { groups: 0, people: 0 }
    void read(['groups', 'people'])
  }

  /** Ignores the requests in flight, which are for an outdated search text. */
  function forget() {
    latest = Symbol()
    isReading.value = false
    failures.value = []
  }

  function stopTimer() {
    clearTimeout(timer)
    timer = undefined
  }

  watch(wanted, (text) => {
    forget()
    state.value = text ? 'searching' : 'idle'
    if (text) timer ??= setTimeout(start, PAUSE)
    else stopTimer()
  })
  onScopeDispose(() => {
    forget()
    stopTimer()
  })

  const kindsWithMore = computed(() =>
    (['groups', 'people'] as const).filter((kind) => next.value[kind] !== undefined),
  )

  return proxyRefs({
    text,
    state,
    results,
    firstNew,
    isReading,
    hasMore: computed(() => kindsWithMore.value.length > 0),
    failure: computed(() => failures.value.at(0)),
    loadMore: () => read(kindsWithMore.value),
    retry: () => read(failures.value.map(({ kind }) => kind)),
    /** Dismisses the failure. Keeps the results, or clears the search if there are none. */
    ignore() {
      failures.value = []
      if (!results.value.length) text.value = ''
    },
  })
}
