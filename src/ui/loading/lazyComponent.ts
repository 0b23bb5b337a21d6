import { defineAsyncComponent, h, ref, type Component } from 'vue'
import { canReload, fetchCode } from '@/core/fetchCode'
import { host } from '@/core/host'
import LazyNotice, { type LazyState } from './LazyNotice.vue'

/** What didn't come. Their notices lie over one another, so one press tries them all again. */
const missing = new Set<() => void>()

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

  /** Along with the lists and texts that it may need: the agenda is shown before they are here. */
  async function loadReady() {
    const loaded = await load()
    await host().app().ready()
    return loaded
  }

  async function loader() {
    for (let isFirst = true; ; isFirst = false) {
      try {
        return await fetchCode(loadReady)
      } catch (error) {
        console.error(error)
        state.value = !isFirst && (await canReload()) ? 'lost' : 'failed'
        await new Promise<void>((resolve) => missing.add((tryAgain = resolve)))
        missing.delete(tryAgain)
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
      h(LazyNotice, { state: state.value, onRetry: tryAllAgain, onCancel: cancel && giveUp }),
  })
}

function tryAllAgain() {
  for (const tryAgain of missing) tryAgain()
}
