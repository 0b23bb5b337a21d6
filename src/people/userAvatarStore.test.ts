/*
 * Draws avatars in a real canvas and checks single pixels, then checks by object identity when an
 * avatar comes from the cache.
 */
import { expect, test } from 'vitest'
import { useUserAvatarStore, type UserAvatar } from './userAvatarStore'

/** The RGBA colour of a pixel; `y` defaults to the middle row. */
async function colourAt({ avatarDataUrI }: UserAvatar, x: number, y?: number) {
  const image = new Image()
  image.src = avatarDataUrI
  await image.decode()
  const context = new OffscreenCanvas(image.width, image.height).getContext('2d')
  context?.drawImage(image, 0, 0)
  return Array.from(context?.getImageData(x, y ?? image.height / 2, 1, 1).data ?? [])
}

function photo(colour: string, size: number) {
  const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size })
  const context = canvas.getContext('2d')
  if (context) context.fillStyle = colour
  context?.fillRect(0, 0, size, size)
  return canvas.toDataURL()
}

const ada = { id: 1, name: 'Ada Byron' }
const grey = [108, 118, 137, 255]
const red = [255, 0, 0, 255]
const white = [255, 255, 255, 255]

test('a photo is cut to a circle, and initials stand in for one that fails', async () => {
  const [large, small, lost] = await useUserAvatarStore().getAvatars(
    [
      { ...ada, id: 'large', imageUrl: photo('red', 200) },
      { ...ada, id: 'small', imageUrl: photo('red', 8) },
      { ...ada, id: 'lost', imageUrl: 'data:image/png;base64,AAAA' },
    ],
    40,
    40,
  )
  // The 200 pixel photo is scaled by 5 to fill the 40 pixel canvas. The disc has a radius of 19
  // around (20, 20), so x = 4 lies inside it and the corner pixel (1, 1) stays transparent.
  expect(await colourAt(large, 4)).toEqual(red)
  expect(await colourAt(large, 1, 1)).toEqual([0, 0, 0, 0])
  // The 8 pixel photo keeps its size and covers 16 to 24, which leaves white at x = 4 and red at
  // the centre.
  expect(await colourAt(small, 4)).toEqual(white)
  expect(await colourAt(small, 20)).toEqual(red)
  // x = 5 lies just inside the white ring, on the background of the initials.
  expect(await colourAt(lost, 5)).toEqual(grey)
})

test('each person is drawn once per size, and again after a logout', async () => {
  const store = useUserAvatarStore()
  const [first] = await store.getAvatars([ada])
  const both = await store.getAvatars([{ id: 2, name: 'Bo' }, ada])
  // Ada comes first although she was asked for second, because cached avatars precede newly drawn
  // ones.
  expect(both.map(({ userId }) => userId)).toEqual([1, 2])
  expect(both[0]).toBe(first)

  // The cache holds one avatar per person, so this size replaces the 32 pixel one.
  const [larger] = await store.getAvatars([ada], 40, 40)
  expect(larger.width).toBe(40)
  expect((await store.getAvatars([ada], 40, 40))[0]).toBe(larger)

  store.resetCache()
  expect((await store.getAvatars([ada], 40, 40))[0]).not.toBe(larger)
})
