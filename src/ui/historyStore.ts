import { defineStore } from 'pinia'
import { useRouter } from 'vue-router'

/** Back navigation within the application. */
export const useHistoryStore = defineStore('history', () => {
  const router = useRouter()

  /** Opens the previous page, or `/` if there is none, as after opening a link. */
  function back() {
    // `state.back` is only set when the previous page belongs to this application.
    if (router.options.history.state.back) router.back()
    else void router.replace('/')
  }

  return { back }
})
