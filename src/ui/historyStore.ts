import { defineStore } from 'pinia'
import { useRouter } from 'vue-router'

/** The way back through the pages that were open in this application. */
export const useHistoryStore = defineStore('history', () => {
  const router = useRouter()

  /** Opens the previous page, or the first one for who came in by a link. */
  function back() {
    // The router keeps the address of the previous page there, and nothing from outside.
    if (router.options.history.state.back) router.back()
    else void router.replace('/')
  }

  return { back }
})
