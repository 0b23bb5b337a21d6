import { watch } from 'vue'

export function pause(milliseconds: number) {
  return new Promise<void>((resolve) => setTimeout(resolve, milliseconds))
}

/** Resolves once what has just been drawn is on screen. */
export function nextFrame() {
  return new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
}

/** Resolves once there is a value that counts; never when its component ends before that. */
export function whenThere<Value>(value: () => Value) {
  return new Promise<NonNullable<Value>>((resolve) =>
    watch(value, (now) => now && resolve(now), { immediate: true }),
  )
}
