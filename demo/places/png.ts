interface Rectangle {
  x: number
  y: number
  width: number
  height: number
  /** "#rrggbb" */
  colour: string
}

/** A picture of rectangles, the later ones on top of the earlier ones; the rest is transparent. */
export async function drawPng(width: number, height: number, shapes: readonly Rectangle[]) {
  const palette = [...new Set(shapes.map(({ colour }) => colour))]
  // One byte per pixel, its palette index. Each row begins with a filter byte, 0 for none.
  const rows = new Uint8Array(height * (width + 1))
  for (const shape of shapes) {
    const index = palette.indexOf(shape.colour) + 1
    for (let y = Math.round(shape.y); y < Math.round(shape.y + shape.height); y++) {
      const start = y * (width + 1) + 1 + Math.round(shape.x)
      rows.fill(index, start, start + Math.round(shape.width))
    }
  }
  const size = [width, height].flatMap((value) => [value >> 24, value >> 16, value >> 8, value])
  const colours = palette.flatMap((colour) =>
    [1, 3, 5].map((start) => Number.parseInt(colour.slice(start, start + 2), 16)),
  )
  const packed = new Blob([rows]).stream().pipeThrough(new CompressionStream('deflate'))
  return new Blob(
    [
      Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a),
      chunk('IHDR', [...size, 8, 3, 0, 0, 0]),
      chunk('PLTE', [0, 0, 0, ...colours]),
      chunk('tRNS', [0]),
      chunk('IDAT', new Uint8Array(await new Response(packed).arrayBuffer())),
      chunk('IEND', []),
    ],
    { type: 'image/png' },
  )
}

function chunk(name: string, data: ArrayLike<number>) {
  const bytes = new Uint8Array(12 + data.length)
  const view = new DataView(bytes.buffer)
  view.setUint32(0, data.length)
  bytes.set(new TextEncoder().encode(name), 4)
  bytes.set(data, 8)
  view.setUint32(8 + data.length, checksum(bytes.subarray(4, 8 + data.length)))
  return bytes
}

/** CRC-32, as PNG wants it. */
function checksum(bytes: Uint8Array) {
  let sum = ~0
  for (const byte of bytes) {
    sum ^= byte
    for (let bit = 0; bit < 8; bit++) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0)
  }
  return ~sum >>> 0
}
