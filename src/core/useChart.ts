import { onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import type { AnyActor, SnapshotFrom } from 'xstate'

/**
 * An actor's snapshot as a ref. The actor stops when the calling component or store is disposed;
 * the caller has to start it.
 */
export function useChart<A extends AnyActor>(actor: A): ShallowRef<SnapshotFrom<A>> {
  const state = shallowRef<SnapshotFrom<A>>(actor.getSnapshot())
  actor.subscribe((next: SnapshotFrom<A>) => (state.value = next))
  onScopeDispose(() => actor.stop())
  return state
}
