/*
 * Pins the limit between dark and light: 0x80 is 128/255, about 0.502, and 0x7F is 127/255, about
 * 0.498.
 */
import { expect, test } from 'vitest'
import { isLightColour } from './isLightColour'

test.each([
  ['#808080', true],
  ['#7F7F7F', false],
  ['#FFF', true],
  ['#000', false],
  ['#FFFFFF80', false],
  [undefined, false],
])('%s is light: %s', (colour, isLight) => {
  expect(isLightColour(colour)).toBe(isLight)
})
