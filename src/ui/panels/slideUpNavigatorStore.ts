import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'

/** The names of the open panels, bottom first. The last one is on screen. */
export const useSlideUpNavigatorStore = defineStore('slide-up-navigator', () => {
  const stack = ref<string[]>([])
  /** The direction of the last navigation, for the animation; "start" is the first panel. */
  const direction = ref<'start' | 'forward' | 'backward'>()

  const stackLength = computed(() => stack.value.length)
  const isEmpty = computed(() => stackLength.value === 0)
  const topSlideUp = computed(() => stack.value.at(-1))

  function push(name: string) {
    direction.value = isEmpty.value ? 'start' : 'forward'
    stack.value.push(name)
  }

  function pop() {
    direction.value = 'backward'
    stack.value.pop()
  }

  /** Takes a panel away wherever it is, also from under others. */
  function remove(name: string) {
    const place = stack.value.lastIndexOf(name)
    if (place === -1) return
    if (place === stackLength.value - 1) pop()
    else stack.value.splice(place, 1)
  }

  function popAll() {
    direction.value = undefined
    stack.value = []
  }
  onCacheReset('slide-up-navigator', popAll)

  /** The n-th name from the top; 1 is the top. */
  function peekFromLast(n: number) {
    return stack.value.at(-n) ?? null
  }

  function peek() {
    return peekFromLast(1)
  }

  function isAlreadyOnStack(name: string) {
    return stack.value.includes(name)
  }

  return {
    stack,
    stackLength,
    isEmpty,
    topSlideUp,
    direction,
    push,
    pop,
    remove,
    popAll,
    peek,
    peekFromLast,
    isAlreadyOnStack,
    resetCache: popAll,
  }
})
