import type { InjectionKey, ShallowRef } from 'vue'

/** The window of the chat, which its panels cover. */
export const chatElementKey: InjectionKey<Readonly<ShallowRef<HTMLElement | null>>> =
  Symbol('chat element')
