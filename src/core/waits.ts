import { watch } from 'vue'

export function pause(milliseconds: number) {
  return new Promise<void>((resolve) => setTimeout(resolve, milliseconds))
}

/** Resolves after the next paint. */
export function nextFrame() {
  return new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
}

/** Resolves with the first truthy value; never, if the calling component unmounts first. */
export function whenThere<Value>(value: () => Value) {
  return new Promise<NonNullable<Value>>((resolve) =>
    watch(value, (now) => now && resolve(now), { immediate: true }),
  )
}
