import { onScopeDispose, shallowRef } from 'vue'
import { useRouter, type RouteLocationNormalized } from 'vue-router'
import { isGoing } from '@/core/navigation'
import { useHistoryStore } from '@/ui/historyStore'

/** Asks before a form with unsaved changes is left, by a link or by the browser's or phone's Back. */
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

  /** How far the browser is about to move in its history: 0 to a typed address, undefined by links. */
  let steps: number | undefined
  let isAgreed = false
  const stopListening = router.options.history.listen((_to, _from, { delta }) => (steps = delta))
  // Not a leave guard: those run before the application's guard, which closes an open panel first.
  const stopGuarding = router.beforeEach((to, from) => {
    const delta = steps
    const isMeant = isAgreed || (!delta && (delta === 0 || isGoing()))
    if (isMeant || pageOf(to) === pageOf(from) || !isChanged()) return true
    asked.value = () => {
      isAgreed = true
      if (delta) router.go(delta)
      else void router.push(to)
    }
    return false
  })
  function reset() {
    steps = undefined
    isAgreed = false
  }
  const stopResetting = router.afterEach(reset)
  // A page that fails to load leaves the form open.
  const stopRecovering = router.onError(reset)
  onScopeDispose(() => {
    stopListening()
    stopGuarding()
    stopResetting()
    stopRecovering()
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
