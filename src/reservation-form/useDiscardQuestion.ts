import { onScopeDispose, shallowRef } from 'vue'
import { useRouter, type RouteLocationNormalized } from 'vue-router'
import { useHistoryStore } from '@/ui/historyStore'

/** Asks before a form with unsaved changes is left, also by the browser's or the phone's Back. */
export function useDiscardQuestion(isChanged: () => boolean) {
  const router = useRouter()
  const history = useHistoryStore()
  /** While the question is open, the callback to run if the user agrees to discard. */
  const asked = shallowRef<() => void>()

  function leaveForm(goOn: () => void) {
    if (isChanged()) asked.value = goOn
    else goOn()
  }

  function answer(mayGo: boolean) {
    const goOn = asked.value
    asked.value = undefined
    if (mayGo) goOn?.()
  }

  /** How far the browser is about to move in its history; 0 for any other change of page. */
  let steps = 0
  let isAgreed = false
  const stopListening = router.options.history.listen((_to, _from, { delta }) => (steps = delta))
  // Not a leave guard: those run before the application's guard, which closes an open panel first.
  const stopGuarding = router.beforeEach((to, from) => {
    const delta = steps
    if (!delta || isAgreed || pageOf(to) === pageOf(from) || !isChanged()) return true
    asked.value = () => {
      isAgreed = true
      router.go(delta)
    }
    return false
  })
  const stopResetting = router.afterEach(() => {
    steps = 0
    isAgreed = false
  })
  onScopeDispose(() => {
    stopListening()
    stopGuarding()
    stopResetting()
  })

  /** For a Back button on the page: its step through the history doesn't ask a second time. */
  function leaveBack() {
    leaveForm(() => {
      isAgreed = true
      history.back()
    })
  }

  return { asked, answer, leaveForm, leaveBack }
}

/** A chat opens over a page, which stays. */
function pageOf({ meta, name }: RouteLocationNormalized) {
  return meta.chatOver ?? name
}
