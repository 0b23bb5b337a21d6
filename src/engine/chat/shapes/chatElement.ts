import type { InjectionKey, ShallowRef } from 'vue'

/** The chat's root element, into which panels are teleported. */
export const chatElementKey: InjectionKey<Readonly<ShallowRef<HTMLElement | null>>> =
  Symbol('chat element')
