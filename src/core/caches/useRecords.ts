import { ref, watch } from 'vue'

/** Loads the records for `ids` in parallel and tracks the state. Get them from their cache. */
export function useRecords<Id extends string | number>(
  ids: () => readonly Id[],
  read: (id: Id) => Promise<unknown>,
) {
  const state = ref<'loading' | 'loaded' | 'failed'>('loading')
  let latest = 0

  async function load() {
    const mine = ++latest
    state.value = 'loading'
    const answers = await Promise.allSettled(ids().map(read))
    if (mine !== latest) return
    state.value = answers.some(({ status }) => status === 'rejected') ? 'failed' : 'loaded'
  }
  watch(() => ids().join(), load, { immediate: true })

  return { state, load }
}
