import type { Tag } from '@/core/records/places/tag'

const wholeColor = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i
const wholeGradient = /^\s*linear-gradient\((?:[^()]|\([^()]*\))*\)\s*$/i

/**
 * The colours of a tag. They come from the server and go into a style, so only `#rrggbb` or a
 * single linear gradient without `url()` is accepted.
 */
export function tagStyle({ color = '', textcolor = '' }: Pick<Tag, 'color' | 'textcolor'>) {
  const plain = wholeColor.exec(color)
  const isGradient = wholeGradient.test(color) && !/url\(/i.test(color)
  const background = plain || isGradient ? color : ''
  // Set both: the browser ignores the one for which the value is invalid.
  return {
    backgroundColor: background,
    backgroundImage: background,
    color: wholeColor.test(textcolor) ? textcolor : plain ? readableOn(plain.slice(1)) : '',
  }
}

function readableOn(channels: string[]) {
  const [red, green, blue] = channels.map((channel) => parseInt(channel, 16))
  return (299 * red + 587 * green + 114 * blue) / 1000 >= 128 ? 'black' : 'white'
}
