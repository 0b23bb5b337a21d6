import { defineAsyncComponent, h, ref, type Component } from 'vue'
import { canReload, fetchCode } from '@/core/fetchCode'
import LazyNotice, { type LazyState } from './LazyNotice.vue'

/**
 * A component that is fetched when it is first drawn, and again when that fails. What doesn't come
 * after several tries says so and offers another one.
 *
 * `cancel` closes what somebody has opened. With it, a slow load is shown, and can be given up.
 */
export function lazyComponent<Loaded extends Component>(
  load: () => Promise<Loaded | { default: Loaded }>,
  cancel?: () => void,
): Loaded {
  const state = ref<LazyState>('loading')
  let tryAgain = () => {}

  async function loader() {
    for (let isFirst = true; ; isFirst = false) {
      try {
        return await fetchCode(load)
      } catch (error) {
        console.error(error)
        state.value = !isFirst && (await canReload()) ? 'lost' : 'failed'
        await new Promise<void>((resolve) => (tryAgain = resolve))
        state.value = 'loading'
      }
    }
  }

  function giveUp() {
    cancel?.()
    // So that it may be there when it is opened the next time.
    tryAgain()
  }

  return defineAsyncComponent<Loaded>({
    loader,
    delay: 1000,
    loadingComponent: () =>
      h(LazyNotice, { state: state.value, onRetry: tryAgain, onCancel: cancel && giveUp }),
  })
}
