import { nextTick } from 'vue'

/**
 * The change handler of a controlled check box: reports the click, then resets the box to the
 * parent's value.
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
