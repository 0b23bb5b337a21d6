import { computed, ref, shallowRef } from 'vue'

/** A reloadable value. The latest request wins, and a failed one keeps the previous answer. */
export function useFreshRead<Answer>(read: () => Promise<Answer>) {
  const answer = shallowRef<Answer>()
  /** When the answer was asked for, by the device's clock. */
  const readAt = ref<number>()
  const hasFailed = ref(false)
  const running = shallowRef<symbol>()

  async function reload() {
    const mine = (running.value = Symbol())
    const start = Date.now()
    try {
      const value = await read()
      if (running.value !== mine) return
      answer.value = value
      readAt.value = start
      hasFailed.value = false
    } catch (error) {
      if (running.value !== mine) return
      console.error(error)
      hasFailed.value = true
    }
    running.value = undefined
  }

  return { answer, readAt, hasFailed, isReading: computed(() => !!running.value), reload }
}
