import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { onSignInOrOut } from '@/session/onOtherPerson'
import { TOAST_TYPES, type ToastType } from '@/ui/toasts/toastTypes'

export interface Toast {
  type: ToastType
  /** Already in the person's language. */
  message: string
  /** A success message, which is dismissed rather than hidden when a panel or menu opens. */
  isSuccess?: boolean
  /** Set on the toast of a saved reservation. */
  reservationId?: string
  occurrenceDate?: string
}

export interface QueuedToast extends Toast {
  id: number
}

/** The toast queue, shown one at a time. Toasts wait until a `ToastContainer` is mounted. */
export const useToastStore = defineStore('toast', () => {
  /** In the order of their arrival. */
  const toastsList = shallowRef<readonly QueuedToast[]>([])
  /** The messages that are hidden, a list for each open panel or menu. */
  const setAside = shallowRef<readonly QueuedToast[][]>([])
  /** The first is shown, the others wait. */
  const queue = computed(() =>
    toastsList.value.filter((toast) => !setAside.value.flat().includes(toast)),
  )
  const activeMessage = computed(() => queue.value.at(0))
  const held = shallowRef<QueuedToast>()
  /** Tied to the hovered toast: one dismissed under the pointer never gets a `pointerleave`. */
  const timerPaused = computed(() => !!held.value && held.value === activeMessage.value)

  let nextId = 0
  let beforePress: readonly QueuedToast[] = []

  function addToast(toast: Toast) {
    toastsList.value = [...toastsList.value, { ...toast, id: nextId++ }]
  }

  function addMessage(message: string) {
    addToast({ type: TOAST_TYPES.MESSAGE, message })
  }

  function addSuccess(message: string) {
    addToast({ type: TOAST_TYPES.MESSAGE, message, isSuccess: true })
  }

  function dismiss(toast?: QueuedToast) {
    toastsList.value = toastsList.value.filter((other) => other !== toast)
  }

  /** Dismisses the shown toast. */
  function removeFirstMessage() {
    dismiss(activeMessage.value)
  }

  /** Takes away the first toast of that type. */
  function removeToast(type: ToastType) {
    dismiss(toastsList.value.find((toast) => toast.type === type))
  }

  /** Pauses or restarts the shown toast's timer. */
  function pauseTimer(isPaused: boolean) {
    held.value = isPaused ? activeMessage.value : undefined
  }

  /** Call on each press: earlier toasts aren't about what it opens, so `makeWay` clears them. */
  function notePress() {
    beforePress = toastsList.value
  }

  /**
   * Clears the screen for a panel or menu, until the returned function is called. Messages come back
   * then, since they may tell of a failure. Successes are dismissed: they would look like new ones.
   */
  function makeWay() {
    // Keep the hovered toast, which may have opened the panel itself.
    const inTheWay = beforePress.filter((toast) => toast !== held.value)
    for (const toast of inTheWay)
      if (toast.isSuccess || toast.type !== TOAST_TYPES.MESSAGE) dismiss(toast)
    setAside.value = [...setAside.value, inTheWay]
    return () => void (setAside.value = setAside.value.filter((other) => other !== inTheWay))
  }

  function resetCache() {
    toastsList.value = []
  }
  onCacheReset('toast', resetCache)
  onSignInOrOut(resetCache)

  return {
    toastsList,
    queue,
    activeMessage,
    timerPaused,
    addToast,
    addMessage,
    addSuccess,
    dismiss,
    removeFirstMessage,
    removeToast,
    pauseTimer,
    notePress,
    makeWay,
    resetCache,
  }
})
