import { writeFileSync } from 'node:fs'
import { encodeQR } from 'qr'

const [width, height] = [640, 480]

/** What makes Chromium take a film for its camera. */
export function cameraArguments(file: string) {
  return [
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    `--use-file-for-fake-video-capture=${file}`,
  ]
}

/** Films a sheet of paper with a code on it. Call it before the camera is opened. */
export function film(file: string, code: string) {
  const brightness = Buffer.alloc(width * height, 90)
  const rows = encodeQR(code, 'raw', { border: 4 })
  const size = Math.floor(300 / rows.length)
  const top = Math.floor((height - size * rows.length) / 2)
  const left = Math.floor((width - size * rows.length) / 2)
  for (let y = 0; y < size * rows.length; y++)
    for (let x = 0; x < size * rows.length; x++) {
      const isDark = rows[Math.floor(y / size)]?.[Math.floor(x / size)]
      brightness[(top + y) * width + left + x] = isDark ? 20 : 235
    }
  const noColour = Buffer.alloc((width * height) / 2, 128)
  const head = Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420jpeg\n`)
  const frame = [Buffer.from('FRAME\n'), brightness, noColour]
  writeFileSync(file, Buffer.concat([head, ...frame, ...frame]))
}
