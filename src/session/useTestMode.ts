import { computed, ref } from 'vue'

/**
 * Test mode makes server lookups use the test servers. It is on whenever the counter of special
 * clicks and touches, which starts at 1, is a multiple of six.
 */
export function useTestMode() {
  const testModeCount = ref(1)

  /** A click with a second button held; nobody does that by accident. */
  function incrementTestModeCounter(event: MouseEvent) {
    if (event.button === 0 && event.buttons > 1) incrementTestModeCounterTouch(event)
  }

  function incrementTestModeCounterTouch(event: Event) {
    event.stopImmediatePropagation()
    testModeCount.value++
  }

  return {
    testModeCount,
    isTestMode: computed(() => testModeCount.value % 6 === 0),
    incrementTestModeCounter,
    incrementTestModeCounterTouch,
    enableTestMode: () => void (testModeCount.value = 6),
  }
}
