import { computed, ref, watch } from 'vue'
import { compareByKey } from '@/core/text/compareByKey'
import { useContactInfoStore } from '@/people/contactInfoStore'
import { useIntlStore } from '@/session/intlStore'

/** Members as entries of a list, sorted by name. Also those whom nobody knows any more have one. */
export function useMemberEntries(ids: () => readonly number[]) {
  const contacts = useContactInfoStore()
  const state = ref<'loading' | 'loaded' | 'failed'>('loading')
  let latest = 0

  async function load() {
    const mine = ++latest
    if (state.value === 'failed') state.value = 'loading'
    const answers = await Promise.allSettled(ids().map((id) => contacts.loadById(id, true)))
    if (mine !== latest) return
    state.value = answers.some(({ status }) => status === 'rejected') ? 'failed' : 'loaded'
  }
  watch(ids, load, { immediate: true })

  const entries = computed(() =>
    ids()
      .map((id) => {
        const name = contacts.getCachedContact(id, true)?.name
        return { id, name: name ?? useIntlStore().t('mobile.collab-groups.unknown-member') }
      })
      .toSorted(compareByKey('name')),
  )

  return { state, load, entries }
}
