/** The values of the set bits among the lowest `width` bits: 21 gives 1, 4 and 16. */
export function splitBitmask(mask: number, width: number): number[] {
  return Array.from({ length: width }, (_, bit) => 2 ** bit).filter((value) => hasBit(mask, value))
}

/** The binary digits as they are written, highest first, with at least `width` of them. */
export function toBinaryFlags(value: number, width: number): boolean[] {
  return [...value.toString(2).padStart(width, '0')].map((digit) => digit === '1')
}

/** Not `&`, which knows only 32 bits. */
function hasBit(mask: number, value: number): boolean {
  return Math.floor(mask / value) % 2 !== 0
}
