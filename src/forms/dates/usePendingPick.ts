import { computed, shallowRef } from 'vue'

interface Picker {
  /** The caller's value; shown again once a pick is confirmed or cancelled. */
  given: () => Date | null | undefined
  /** A pick is confirmed at once. */
  confirmOnClick: () => boolean
  onConfirm: (date: Date) => void
  onCancel: () => void
}

/** Holds a picked date until it is confirmed or cancelled. */
export function usePendingPick({ given, confirmOnClick, onConfirm, onCancel }: Picker) {
  const pending = shallowRef<Date>()
  const selected = computed(() => pending.value ?? given() ?? null)

  function pick(date: Date) {
    pending.value = date
    if (confirmOnClick()) confirm()
  }

  function confirm() {
    if (selected.value) onConfirm(selected.value)
    pending.value = undefined
  }

  function cancel() {
    onCancel()
    pending.value = undefined
  }

  return { selected, pick, confirm, cancel }
}
