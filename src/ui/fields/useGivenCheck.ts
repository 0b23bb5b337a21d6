import { nextTick } from 'vue'

/**
 * For a check box that shows what its owner says: reports a click, and takes it back on screen
 * unless the owner follows.
 */
export function useGivenCheck(
  given: () => boolean | undefined,
  report: (checked: boolean) => void,
) {
  return async ({ target }: Event) => {
    if (!(target instanceof HTMLInputElement)) return
    report(target.checked)
    await nextTick()
    target.checked = !!given()
  }
}
