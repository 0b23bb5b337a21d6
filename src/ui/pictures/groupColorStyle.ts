import { isHexColour } from '@/core/text/isHexColour'

/** The colours of a category or group. They come from the server, so only `#rrggbb` is accepted. */
export function groupColorStyle({ color = '', foreColor = '' } = {}) {
  return {
    backgroundColor: isHexColour(color) ? color : '',
    color: isHexColour(foreColor) ? foreColor : '',
  }
}
