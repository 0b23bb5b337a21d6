/*
 * Keeps one profile entry with a separate group of settings for each screen size. Reading and
 * writing both go through the current size, so resizing the window switches to the other group.
 */
import { computed, reactive } from 'vue'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useGuiStore } from '@/ui/guiStore'

type Settings = Record<string, { nonWorkingDays?: boolean } | undefined>

/** The week view's display settings, stored separately for each screen size. */
export function useDisplayPreferences() {
  const gui = useGuiStore()
  const { profile, KEYS } = useUserProfileStore()
  const stored = computed(() => profile.getValue<Settings>(KEYS.weekViewDisplaySettings) ?? {})
  const screen = computed(() => {
    if (gui.isWideScreen) return 'wide'
    return gui.isTabletScreen ? 'tablet' : 'mobile'
  })

  function showDaysOff(nonWorkingDays: boolean) {
    // The entry is written whole, so the spreads carry over this size's other settings and those
    // of the other sizes.
    const settings = { ...stored.value[screen.value], nonWorkingDays }
    profile
      .setKey(KEYS.weekViewDisplaySettings, { ...stored.value, [screen.value]: settings })
      .catch(console.error)
  }

  return reactive({
    showsDaysOff: computed(() => !!stored.value[screen.value]?.nonWorkingDays),
    showDaysOff,
  })
}
