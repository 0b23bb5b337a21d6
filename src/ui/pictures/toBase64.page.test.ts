import { expect, test } from 'vitest'
import { toBase64 } from './toBase64'

/** A picture with a blue middle between red ends. */
async function pictureFile(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')
  if (context) {
    context.fillStyle = 'red'
    context.fillRect(0, 0, width, height)
    context.fillStyle = 'blue'
    context.fillRect(width * 0.1, height * 0.1, width * 0.8, height * 0.8)
  }
  return canvas.convertToBlob()
}

async function load(address: string): Promise<ImageBitmap> {
  const response = await fetch(address)
  return createImageBitmap(await response.blob())
}

test('cuts a small picture to the square in its middle', async () => {
  const address = await toBase64(await pictureFile(400, 300))
  expect(address).toMatch(/^data:image\/jpeg;base64,/)
  const picture = await load(address)
  expect([picture.width, picture.height]).toEqual([300, 300])

  const context = new OffscreenCanvas(300, 300).getContext('2d')
  context?.drawImage(picture, 0, 0)
  // The red ends, 40 px wide, lie outside the cut; the red rows above and below remain.
  const [red = 255, , blue = 0] = context?.getImageData(3, 150, 1, 1).data ?? []
  expect(blue).toBeGreaterThan(red)
})

test('leaves large and square pictures as they are, and refuses what is none', async () => {
  for (const file of [await pictureFile(1000, 600), await pictureFile(200, 200)])
    expect(await toBase64(file)).toMatch(/^data:image\/png/)
  await expect(toBase64(new Blob(['no picture'], { type: 'image/png' }))).rejects.toThrow()
})
