import { isHexColour } from '@/core/text/isHexColour'

/** The colours of a category or group. They come from the server, so only whole colours pass. */
export function groupColorStyle({ color = '', foreColor = '' } = {}) {
  return {
    backgroundColor: isHexColour(color) ? color : '',
    color: isHexColour(foreColor) ? foreColor : '',
  }
}
