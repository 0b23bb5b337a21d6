/*
 * Connects the listbox keyboard navigation to an element's life: started on mount, updated after
 * renders and stopped before unmount. The weak map lets the later hooks reach what the first one
 * started.
 */
import type { Directive } from 'vue'
import { listboxKeyboardNavigation, type ListboxOptions } from './listboxKeyboardNavigation'
import { optionsChanged } from './optionsChanged'

const attached = new WeakMap<HTMLElement, ReturnType<typeof listboxKeyboardNavigation>>()

/** Makes a list whose entries can be chosen from the keyboard. */
export const vListbox: Directive<HTMLElement, ListboxOptions | undefined> = {
  mounted(element, { value }) {
    attached.set(element, listboxKeyboardNavigation(element, value ?? {}))
  },
  updated(element, { value, oldValue }) {
    // Called even if no option changed, since the entries may have; the flag tells which it was.
    attached.get(element)?.update(value ?? {}, optionsChanged(value, oldValue))
  },
  beforeUnmount: (element) => attached.get(element)?.stop(),
}
