/*
 * Shares DOM elements under fixed names; a name gives undefined until its element is set.
 */
import { defineStore } from 'pinia'
import { shallowReactive } from 'vue'

const REF = { AGENDA_PAGE_SWIPER_CONTAINER: 'AGENDA_PAGE_SWIPER_CONTAINER' } as const

/** Elements that one component registers for another to find. */
export const useElementRefStore = defineStore('element-ref', () => {
  // Only the entries are tracked, not changes inside an element.
  const ref = shallowReactive<{ [Name in keyof typeof REF]?: HTMLElement }>({})

  function getByName(name: keyof typeof REF): HTMLElement | undefined {
    return ref[name]
  }

  return { REF, ref, getByName }
})
