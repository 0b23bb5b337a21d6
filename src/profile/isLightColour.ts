/** By its luminance, from "#RGB" or "#RRGGBB"; anything else counts as black. */
export function isLightColour(colour = '') {
  const short = /^#([0-9a-f])([0-9a-f])([0-9a-f])$/i.exec(colour)
  const long = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})$/i.exec(colour)
  const digits = short?.slice(1).map((digit) => digit + digit) ?? long?.slice(1) ?? ['0', '0', '0']
  const [red = 0, green = 0, blue = 0] = digits.map((pair) => Number.parseInt(pair, 16))
  return (0.2126 * red + 0.7152 * green + 0.0722 * blue) / 255 > 0.5
}
