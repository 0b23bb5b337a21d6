/** Keys that don't start a search by typing in a list. */
export const NON_TYPING_KEYS: readonly string[] = [
  'Control',
  'Shift',
  'Alt',
  'Meta',
  'CapsLock',
  'Tab',
  'Escape',
  'Enter',
  'ArrowUp',
  'ArrowDown',
  'ArrowLeft',
  'ArrowRight',
  'Home',
  'End',
  'PageUp',
  'PageDown',
]
