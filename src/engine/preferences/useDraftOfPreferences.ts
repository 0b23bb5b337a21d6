import { onUnmounted } from 'vue'
import { currentRouteName } from '@/core/navigation'
import { useUnsavedEntries } from '@/session/unsaved'
import { useWorkPreferenceStore } from './workPreferenceStore'

/** Keeps unsaved changes between the preference pages, and drops them on leaving those pages. */
export function useDraftOfPreferences() {
  const store = useWorkPreferenceStore()
  const unsaved = useUnsavedEntries(store.changes)
  if (unsaved) store.resume(unsaved)
  onUnmounted(() => {
    if (!/\.(work|location)-preference$/.test(currentRouteName())) store.forgetDraft()
  })
  return store
}
