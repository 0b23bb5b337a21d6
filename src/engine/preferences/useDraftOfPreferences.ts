import { onUnmounted } from 'vue'
import { currentRouteName } from '@/core/navigation'
import { useUnsavedEntries } from '@/session/unsaved'
import { useWorkPreferenceStore } from './workPreferenceStore'

/** Changes last while somebody goes between the pages of preferences, and are gone once these are left. */
export function useDraftOfPreferences() {
  const store = useWorkPreferenceStore()
  const unsaved = useUnsavedEntries(store.changes)
  if (unsaved) store.resume(unsaved)
  onUnmounted(() => {
    if (!/\.(work|location)-preference$/.test(currentRouteName())) store.forgetDraft()
  })
  return store
}
