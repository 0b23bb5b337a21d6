import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { isOutcomeUnknown, type ServerError } from '@/core/server/transport'
import { failureMessage } from '@/session/failureMessage'
import { lookUpOutcome } from '@/session/undone'
import { useFreshRead } from '@/ui/loading/useFreshRead'
import { DELETING, useOperation } from '../../frame/useSave'
import type { ListedEntry } from './listedEntry'

export type EntryList<Entry extends ListedEntry> = ReturnType<typeof useEntryList<Entry>>

/** Loads a list of entries, and handles selecting and deleting them. */
export function useEntryList<Entry extends ListedEntry>({
  read,
  remove,
  failTitle,
  reasonOf = failureMessage,
  endsSelectionOnCancel = false,
}: {
  read: () => Promise<Entry[]>
  remove: (entry: Entry) => Promise<unknown>
  /** The key of the error title for a failed deletion. */
  failTitle: string
  reasonOf?: (failure: unknown) => string
  /** Leave selection mode when the user cancels after a failed deletion. */
  endsSelectionOnCancel?: boolean
}) {
  const { answer: entries, hasFailed, isReading, reload } = useFreshRead(read)
  const isSelecting = ref(false)
  const selection = shallowRef<readonly Entry[]>([])
  /** The response to the last deletion was lost, so it may have succeeded. */
  let isUnanswered = false

  function isSelected({ id }: Entry) {
    return selection.value.some((entry) => entry.id === id)
  }

  function toggle(entry: Entry) {
    selection.value = isSelected(entry)
      ? selection.value.filter(({ id }) => id !== entry.id)
      : [...selection.value, entry]
  }

  function toggleSelecting() {
    isSelecting.value = !isSelecting.value
    selection.value = []
  }

  const tryToDelete = useOperation(failTitle, deleteListed, DELETING)

  function isListed({ id }: Entry) {
    return !!entries.value?.some((entry) => entry.id === id)
  }

  /** Skips entries that are no longer listed, such as those deleted by an earlier attempt. */
  async function deleteListed(chosen: readonly Entry[]) {
    if (isUnanswered) await reload()
    const doomed = chosen.filter(isListed)
    const outcomes = await Promise.allSettled(doomed.map(remove))
    const failures = new Map(
      outcomes.flatMap((outcome, index) => {
        const entry = doomed[index]
        return outcome.status === 'rejected' && entry ? [[entry.id, outcome.reason]] : []
      }),
    )
    const gone = new Set(doomed.filter(({ id }) => !failures.has(id)).map(({ id }) => id))
    entries.value = entries.value?.filter(({ id }) => !gone.has(id))

    // After a lost response or a 404, only a reload shows which entries still exist.
    const fresh = reload()
    if ([...failures.values()].some(mayBeDone)) await lookUpOutcome(() => fresh)
    const left = doomed.filter((entry) => failures.has(entry.id) && isListed(entry))
    if (isSelecting.value) selection.value = left
    const lost = left.map(({ id }) => failures.get(id)).find(isOutcomeUnknown)
    isUnanswered = !!lost
    if (lost) throw lost
    if (!left.length) return
    const reasons = new Set(left.map(({ id }) => reasonOf(failures.get(id))))
    throw { message: [...reasons].join(' ') } satisfies ServerError
  }

  /** Resolves with whether all of them were deleted. */
  async function deleteAll(chosen: readonly Entry[]) {
    const isDone = await tryToDelete(chosen)
    if (isSelecting.value && (isDone || endsSelectionOnCancel)) toggleSelecting()
    return isDone
  }

  void reload()

  return proxyRefs({
    /** Undefined until loaded. */
    entries,
    hasFailed: computed(() => hasFailed.value && !isReading.value && !entries.value),
    isReading,
    reload,
    isSelecting,
    selection,
    isSelected,
    toggle,
    toggleSelecting,
    deleteAll,
  })
}

function mayBeDone(failure: unknown) {
  return isOutcomeUnknown(failure) || (failure as ServerError | undefined)?.status === 404
}
