import { decodeQR } from 'qr/decode.js'

/** Frames are scaled down to this many pixels: larger ones are slower and find no more codes. */
const LONGEST_SIDE = 640

export interface ReadCode {
  text: string
  /** In pixels of the picture, clockwise. */
  corners: readonly { x: number; y: number }[]
}

const canvas = document.createElement('canvas')
const context = canvas.getContext('2d', { willReadFrequently: true })

/** Decodes the QR code in the video's current frame. */
export function readCode(video: HTMLVideoElement): ReadCode | undefined {
  const { videoWidth, videoHeight } = video
  const scale = Math.min(1, LONGEST_SIDE / Math.max(videoWidth, videoHeight))
  const [width, height] = [videoWidth, videoHeight].map((side) => Math.round(side * scale))
  if (!context || !width || !height) return undefined
  Object.assign(canvas, { width, height })
  context.drawImage(video, 0, 0, width, height)
  let corners: ReadCode['corners'] = []
  try {
    const text = decodeQR(context.getImageData(0, 0, width, height), {
      pointsOnDetect: ({ outline }) => {
        corners = outline.map(({ x, y }) => ({ x: x / scale, y: y / scale }))
      },
    })
    return { text, corners }
  } catch {
    // `decodeQR` throws when it finds no code.
    return undefined
  }
}
