import { keyDirective } from './keyDirective'

/** Clicks the element, or calls a handler, when one of the keys is released. */
export const vActivateOnKey = keyDirective('keyup')
