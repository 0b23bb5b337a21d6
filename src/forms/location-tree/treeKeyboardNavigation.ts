import { NON_TYPING_KEYS } from '@/ui/keyboard/typingKeys'
import { isMirrored } from '@/ui/isMirrored'

/** Milliseconds after the last key until a search by typing starts afresh. */
const searchPause = 500
/** Check boxes beside a group's label are left out: the label does the same. */
const itemSelector = '[role="treeitem"]:not([aria-hidden="true"])'

/**
 * Keyboard navigation for a tree. It reads the items from the DOM, which holds only expanded
 * branches. Items need an id, and are expanded or collapsed by clicking them.
 */
export function treeKeyboardNavigation(tree: HTMLElement) {
  let isHeld = false
  let searchString = ''
  let searchTimer: ReturnType<typeof setTimeout> | undefined

  const items = () => [...tree.querySelectorAll<HTMLElement>(itemSelector)]
  const active = () => {
    const id = tree.getAttribute('aria-activedescendant')
    return items().find((item) => item.id === id)
  }

  function isValid() {
    return (
      tree.getAttribute('role') === 'tree' &&
      !!tree.getAttribute('aria-multiselectable') &&
      items().length > 0 &&
      items().every(({ id }) => id)
    )
  }

  function move(step: 1 | -1) {
    const all = items()
    const from = active()
    if (from) all[all.indexOf(from) + step]?.focus()
    else if (step === 1) all[0]?.focus()
  }

  /** Expands or collapses the active group, or moves the focus if it is in that state already. */
  function turn(opens: boolean) {
    const expanded = active()?.getAttribute('aria-expanded')
    if (!expanded) return
    if (expanded === String(opens)) move(opens ? 1 : -1)
    else active()?.click()
  }

  function typeAhead(key: string) {
    clearTimeout(searchTimer)
    searchString += key.toLowerCase()
    searchTimer = setTimeout(() => (searchString = ''), searchPause)
    items()
      .find((item) => item.ariaLabel?.trim().toLowerCase().includes(searchString))
      ?.focus()
  }

  function onKeyUp(event: KeyboardEvent) {
    if (!isHeld) act(event)
    isHeld = false
  }

  function act({ key, ctrlKey, metaKey }: KeyboardEvent) {
    const isRightToLeft = isMirrored(tree)
    if (key === 'ArrowDown') move(1)
    else if (key === 'ArrowUp') move(-1)
    else if (key === 'ArrowRight') turn(!isRightToLeft)
    else if (key === 'ArrowLeft') turn(isRightToLeft)
    else if (key === 'Home') items()[0]?.focus()
    else if (key === 'End') items().at(-1)?.focus()
    else if (!metaKey && !ctrlKey && !NON_TYPING_KEYS.includes(key)) typeAhead(key)
  }

  function onKeyDown(event: KeyboardEvent) {
    const scrolls = [' ', 'ArrowDown', 'ArrowUp', 'Home', 'End'].includes(event.key)
    const selectsPage = event.key === 'a' && event.ctrlKey
    if ((scrolls && tree.hasAttribute('aria-activedescendant')) || selectsPage)
      event.preventDefault()
    // A held arrow key moves on each repeat, so its keyup must not move again.
    isHeld = event.repeat && ['ArrowDown', 'ArrowUp'].includes(event.key)
    if (isHeld) act(event)
  }

  function setTabStop(stop?: Element) {
    for (const item of tree.querySelectorAll<HTMLElement>(`${itemSelector}[tabindex="0"]`))
      item.tabIndex = -1
    if (stop instanceof HTMLElement) stop.tabIndex = 0
  }

  function onFocus({ target }: FocusEvent) {
    if (!(target instanceof Element) || !target.matches(itemSelector)) return
    tree.setAttribute('aria-activedescendant', target.id)
    setTabStop(target)
  }

  function onFocusOut({ relatedTarget }: FocusEvent) {
    const stays = relatedTarget instanceof Node && tree.contains(relatedTarget)
    if (!stays) tree.removeAttribute('aria-activedescendant')
    setTabStop()
  }

  if (!isValid()) {
    console.warn('Element is not a valid tree')
    return undefined
  }
  tree.addEventListener('keyup', onKeyUp)
  tree.addEventListener('keydown', onKeyDown)
  tree.addEventListener('focusout', onFocusOut)
  tree.addEventListener('focus', onFocus, true)

  return function stop() {
    clearTimeout(searchTimer)
    tree.removeEventListener('keyup', onKeyUp)
    tree.removeEventListener('keydown', onKeyDown)
    tree.removeEventListener('focusout', onFocusOut)
    tree.removeEventListener('focus', onFocus, true)
  }
}
