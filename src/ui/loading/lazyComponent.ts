import { defineAsyncComponent, h, ref, type Component } from 'vue'
import { canReload, fetchCode } from '@/core/fetchCode'
import { host } from '@/core/host'
import LazyNotice, { type LazyState } from './LazyNotice.vue'

/** Retry callbacks of the failed loads. Their notices overlap, so one press retries them all. */
const missing = new Set<() => void>()

/**
 * A component that is loaded on first render, with retries. If those fail too, a notice offers
 * another try.
 *
 * `cancel` closes whatever the user opened. With it, a slow load shows a spinner and a failed one
 * can be cancelled.
 */
export function lazyComponent<Loaded extends Component>(
  load: () => Promise<Loaded | { default: Loaded }>,
  cancel?: () => void,
): Loaded {
  const state = ref<LazyState>('loading')
  let tryAgain = () => {}

  /** Also waits for the lists and texts that it may need, which load after the agenda is shown. */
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
    // Retry in the background, so that it may be loaded by the next time it is opened.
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
