import { nextTick } from 'vue'
import { NON_TYPING_KEYS } from './typingKeys'
import { isMirrored } from '@/ui/isMirrored'

export interface ListboxOptions {
  /** The list's role. Defaults to "listbox". */
  parentRole?: string
  /** The entries' role. Defaults to "option". */
  childrenRole?: string
  /** In a single-select list, the keys only move the focus instead of also selecting. */
  preventAutoSelect?: boolean
  /** The first entry, or the chosen one, takes the focus when this becomes true. */
  autoFocusFirstElement?: boolean
  autoFocusLastElement?: boolean
  /** The focus has left the list. */
  focusoutHandler?: (event: FocusEvent) => void
}

/** Milliseconds after the last key until a search by typing starts afresh. */
const searchPause = 500

/**
 * Keyboard navigation for a list. Entries are read from the DOM: each needs an id, and is only
 * reachable while it has `aria-disabled="false"`. An entry is selected by clicking it.
 */
export function listboxKeyboardNavigation(container: HTMLElement, options: ListboxOptions) {
  let isListening = false
  let isHeld = false
  let searchString = ''
  let searchTimer: ReturnType<typeof setTimeout> | undefined

  function withRole(state = '') {
    const role = options.childrenRole ?? 'option'
    return [...container.querySelectorAll<HTMLElement>(`[role="${role}"]${state}`)]
  }

  const enabled = () => withRole('[aria-disabled="false"]')
  const isSelected = (option: Element) => option.getAttribute('aria-selected') === 'true'
  const isMultiSelectable = () => container.getAttribute('aria-multiselectable') === 'true'
  const isHorizontal = () => container.getAttribute('aria-orientation') === 'horizontal'

  function current() {
    const id = container.getAttribute('aria-activedescendant')
    return enabled().find((option) => option.id === id)
  }

  function isValid() {
    const entries = withRole()
    const bearsRole = container.getAttribute('role') === (options.parentRole ?? 'listbox')
    return bearsRole && entries.length > 0 && entries.every(({ id }) => id)
  }

  /** Waits for a render after each click, since the parent adds to the selection in its props. */
  async function clickAll(entries: HTMLElement[]) {
    for (const option of entries) {
      option.click()
      await nextTick()
    }
  }

  function clickUnselected(entries: HTMLElement[]) {
    void clickAll(entries.filter((option) => !isSelected(option)))
  }

  function goTo(option: HTMLElement | undefined, isExtending = false) {
    if (!option) return
    const from = current()
    option.focus()
    if (!isMultiSelectable()) {
      if (!options.preventAutoSelect) option.click()
    } else if (isExtending) {
      void clickAll(from && !isSelected(from) ? [from, option] : [option])
    }
  }

  function move(step: 1 | -1, isExtending = false) {
    const entries = enabled()
    const from = current()
    const next = from && entries[entries.indexOf(from) + step]
    const edge = entries.at(step === 1 ? 0 : -1)
    // The first step down lands on what is chosen.
    const chosen = step === 1 && !from ? entries.find(isSelected) : undefined
    // Wrap around on a single key press, but not while the key is held.
    if (next || !from || !isHeld) goTo(next ?? chosen ?? edge, isExtending)
  }

  function goToEdge(index: 0 | -1) {
    const edge = enabled().at(index)
    if (edge !== current()) goTo(edge)
  }

  function selectAll() {
    const entries = withRole()
    if (container.querySelector('[aria-selected="false"]')) clickUnselected(entries)
    else void clickAll(entries)
  }

  function selectToEdge(index: 0 | -1) {
    const entries = enabled()
    const from = current()
    if (!from) return
    const at = entries.indexOf(from)
    if (from === entries.at(index === 0 ? -1 : 0)) selectAll()
    else clickUnselected(index === 0 ? entries.slice(0, at + 1) : entries.slice(at))
  }

  function typeAhead(key: string) {
    clearTimeout(searchTimer)
    searchString += key.toLowerCase()
    searchTimer = setTimeout(() => (searchString = ''), searchPause)
    goTo(
      enabled().find(({ textContent }) =>
        textContent.trim().toLowerCase().startsWith(searchString),
      ),
    )
  }

  function onKeyUp(event: KeyboardEvent) {
    if (!isHeld) act(event)
    isHeld = false
  }

  function act({ key, shiftKey, ctrlKey, metaKey }: KeyboardEvent) {
    const [forward, backward] = isMirrored(container)
      ? ['ArrowLeft', 'ArrowRight']
      : ['ArrowRight', 'ArrowLeft']
    const isRange = shiftKey && ctrlKey && isMultiSelectable()
    if (key === 'ArrowDown' || (isHorizontal() && key === forward)) move(1, shiftKey)
    else if (key === 'ArrowUp' || (isHorizontal() && key === backward)) move(-1, shiftKey)
    else if (key === 'End' || key === 'Home') {
      const edge = key === 'End' ? -1 : 0
      if (isRange) selectToEdge(edge)
      else goToEdge(edge)
    } else if (key === 'a' && ctrlKey && isMultiSelectable()) selectAll()
    else if (!metaKey && !NON_TYPING_KEYS.includes(key)) typeAhead(key)
  }

  function onKeyDown(event: KeyboardEvent) {
    const scrolls = [' ', 'ArrowDown', 'ArrowUp'].includes(event.key)
    if (scrolls && container.hasAttribute('aria-activedescendant')) event.preventDefault()
    // A held arrow key moves on each repeat, and not again on release.
    isHeld = event.repeat && event.key.startsWith('Arrow')
    if (isHeld) act(event)
  }

  function optionAt(target: EventTarget | null) {
    return withRole().find((option) => target instanceof Node && option.contains(target))
  }

  function onFocus({ target }: FocusEvent) {
    const focused = withRole().find((option) => option === target)
    if (focused) container.setAttribute('aria-activedescendant', focused.id)
    for (const option of withRole()) option.tabIndex = option === focused ? 0 : -1
  }

  function onFocusOut(event: FocusEvent) {
    if (!optionAt(event.relatedTarget)) {
      container.removeAttribute('aria-activedescendant')
      options.focusoutHandler?.(event)
    }
    for (const option of withRole()) option.tabIndex = -1
  }

  function onClick({ target }: MouseEvent) {
    optionAt(target)?.focus()
  }

  /** Attaches the listeners if the list is valid; otherwise warns, if `isNew`. */
  function start(isNew: boolean) {
    stop()
    if (!isValid()) {
      if (isNew) console.warn(`Element is not a valid ${options.parentRole ?? 'listbox'}`)
      return
    }
    isListening = true
    container.addEventListener('keyup', onKeyUp)
    container.addEventListener('keydown', onKeyDown)
    container.addEventListener('focusout', onFocusOut)
    container.addEventListener('focus', onFocus, true)
    // Capture, to run before the entry's own handler, which may move the focus elsewhere.
    container.addEventListener('click', onClick, true)
    if (options.autoFocusFirstElement) move(1)
    else if (options.autoFocusLastElement) move(-1)
  }

  function update(given: ListboxOptions, isChanged: boolean) {
    options = given
    if (isChanged || !isListening) start(isChanged)
  }

  function stop() {
    isListening = false
    searchString = ''
    clearTimeout(searchTimer)
    container.removeEventListener('keyup', onKeyUp)
    container.removeEventListener('keydown', onKeyDown)
    container.removeEventListener('focusout', onFocusOut)
    container.removeEventListener('focus', onFocus, true)
    container.removeEventListener('click', onClick, true)
  }

  start(true)
  return { update, stop }
}
