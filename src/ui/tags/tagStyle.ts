import type { Tag } from '@/core/records/places/tag'

const wholeColor = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i
const wholeGradient = /^\s*linear-gradient\((?:[^()]|\([^()]*\))*\)\s*$/i

/**
 * The colours of a tag. They come from the server and stand in a style, so only a whole colour or
 * gradient passes, and none that would load something.
 */
export function tagStyle({ color = '', textcolor = '' }: Pick<Tag, 'color' | 'textcolor'>) {
  const plain = wholeColor.exec(color)
  const isGradient = wholeGradient.test(color) && !/url\(/i.test(color)
  const background = plain || isGradient ? color : ''
  // Each property takes the form that it knows.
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
