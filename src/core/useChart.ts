import { onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import type { AnyActor, SnapshotFrom } from 'xstate'

/**
 * The state of a statechart for templates and `computed`. The chart ends with the component or store
 * that calls this; starting it is up to them.
 */
export function useChart<A extends AnyActor>(actor: A): ShallowRef<SnapshotFrom<A>> {
  const state = shallowRef<SnapshotFrom<A>>(actor.getSnapshot())
  actor.subscribe((next: SnapshotFrom<A>) => (state.value = next))
  onScopeDispose(() => actor.stop())
  return state
}
