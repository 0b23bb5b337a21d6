import { computed, ref, watch } from 'vue'
import { compareByKey } from '@/core/text/compareByKey'
import { useContactInfoStore } from '@/people/contactInfoStore'
import { useIntlStore } from '@/session/intlStore'

/** Members as list entries, sorted by name. Users who can't be found get a placeholder name. */
export function useMemberEntries(ids: () => readonly number[]) {
  const contacts = useContactInfoStore()
  const state = ref<'loading' | 'loaded' | 'failed'>('loading')
  const isReading = ref(false)
  let latest = 0

  async function load() {
    const mine = ++latest
    // Show the loading state only if no member is cached, so that adding one doesn't hide the list.
    if (!ids().some((id) => contacts.getCachedContact(id, true))) state.value = 'loading'
    isReading.value = true
    const answers = await Promise.allSettled(ids().map((id) => contacts.loadById(id, true)))
    if (mine !== latest) return
    isReading.value = false
    state.value = answers.some(({ status }) => status === 'rejected') ? 'failed' : 'loaded'
  }
  watch(ids, load, { immediate: true })

  const entries = computed(() =>
    ids()
      .map((id) => {
        const unknown = isReading.value
          ? ''
          : useIntlStore().t('mobile.collab-groups.unknown-member')
        return { id, name: contacts.getCachedContact(id, true)?.name ?? unknown }
      })
      .toSorted(compareByKey('name')),
  )

  return { state, load, entries }
}
