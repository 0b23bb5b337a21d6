import { keyDirective } from './keyDirective'

/** Clicks the element, or calls a handler, as soon as one of the keys is pressed. */
export const vActivateOnKeyDown = keyDirective('keydown')
