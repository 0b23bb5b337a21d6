/**
 * Joins the selectors into one list, which `querySelectorAll` answers in document order, whatever
 * the order here.
 */
export const FOCUSABLE_SELECTOR = [
  'button:not([disabled])',
  '[href]',
  'input:not([disabled])',
  'select:not([disabled])',
  'textarea:not([disabled])',
  '[tabindex]:not([tabindex="-1"]):not([disabled])',
  'details:not([disabled])',
  'summary',
  'audio',
  'video',
  '[contenteditable]:not([contenteditable="false"])',
].join(', ')
