import { computed, ref, watch } from 'vue'
import type { Person } from '@/core/endpoints/people'
import { useContactInfoStore } from './contactInfoStore'

/** The records of people who are shown together, read at once. */
export function useContacts(ids: () => readonly (number | undefined)[]) {
  const store = useContactInfoStore()
  const state = ref<'loading' | 'loaded' | 'failed'>('loading')
  const known = computed(() => ids().filter((id): id is number => !!id))
  let latest = 0

  async function load() {
    const mine = ++latest
    state.value = 'loading'
    const answers = await Promise.allSettled(known.value.map((id) => store.loadById(id)))
    if (mine !== latest) return
    state.value = answers.some(({ status }) => status === 'rejected') ? 'failed' : 'loaded'
  }
  watch(() => known.value.join(), load, { immediate: true })

  return {
    state,
    load,
    /** Nothing until it is there. */
    contactOf: (id?: number): Person | null => (id ? store.getCachedContact(id) : null),
  }
}
