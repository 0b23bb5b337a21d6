import { computed, nextTick, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useGuiStore } from '@/ui/guiStore'

/** Whether the chat is pinned, and how to close it. */
export function useChatPlace() {
  const gui = useGuiStore()
  const route = useRoute()
  const router = useRouter()
  const isClosing = ref(false)

  async function close() {
    // Unmount the dialog first, or going back would only dismiss the overlay.
    isClosing.value = true
    await nextTick()
    const { isPinned: _, ...query } = route.query
    const page = { name: String(route.meta.chatOver), query }
    const { back } = router.options.history.state
    if (typeof back === 'string' && router.resolve(back).name === page.name) router.back()
    else await router.replace(page)
  }

  return {
    /** Beside the page, which stays usable. Phones have no room for that. */
    isPinned: computed(() => route.query.isPinned === 'true' && !gui.isMobile),
    isClosing,
    close,
  }
}
