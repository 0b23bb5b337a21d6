import { defineStore } from 'pinia'
import { onCacheReset } from '@/core/caches/cacheResets'
import { getInitials } from '@/core/text/getInitials'

export interface AvatarUser {
  id: number | string
  name: string
  /** The photo; without one the initials are drawn. */
  imageUrl?: string
}

export interface UserAvatar {
  userId: number | string
  width: number
  height: number
  /** A PNG. */
  avatarDataUrI: string
}

const SANS =
  "normal 12px ui-sans-serif, system-ui, -apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, " +
  "'Helvetica Neue', Arial, 'Noto Sans', sans-serif, 'Apple Color Emoji', 'Segoe UI Emoji', " +
  "'Segoe UI Symbol', 'Noto Color Emoji'"

/** Renders avatars as small round images, for maps, which can only show images. */
export const useUserAvatarStore = defineStore('user-avatar', () => {
  // Replaced on reset, so that a late avatar from an earlier session goes into the old map.
  let avatars = new Map<AvatarUser['id'], UserAvatar>()
  const canvas = document.createElement('canvas')

  /** Returns the cached avatars first. Those that fail to render are left out. */
  async function getAvatars(users: readonly AvatarUser[], width = 32, height = 32, font = SANS) {
    const into = avatars
    const kept: UserAvatar[] = []
    const missing: AvatarUser[] = []
    for (const user of users) {
      const avatar = into.get(user.id)
      if (avatar?.width === width && avatar.height === height) kept.push(avatar)
      else missing.push(user)
    }
    const drawn = await Promise.all(
      missing.map(async (user) => {
        const photo = user.imageUrl ? await loadPhoto(user.imageUrl) : undefined
        const avatar = draw(user, width, height, (context) =>
          photo ? drawPhoto(context, photo) : drawInitials(context, user.name, font),
        )
        if (avatar) into.set(user.id, avatar)
        return avatar ?? []
      }),
    )
    return [...kept, ...drawn.flat()]
  }

  /** Must stay synchronous, since all avatars share one canvas. */
  function draw(
    { id: userId }: AvatarUser,
    width: number,
    height: number,
    paint: (context: CanvasRenderingContext2D) => void,
  ): UserAvatar | undefined {
    // Setting the size also clears the canvas.
    Object.assign(canvas, { width, height })
    const context = canvas.getContext('2d')
    if (!context) return undefined
    try {
      paint(context)
      return { userId, width, height, avatarDataUrI: canvas.toDataURL('image/png') }
    } catch (error) {
      console.error(error)
      return undefined
    }
  }

  function resetCache() {
    avatars = new Map()
  }
  onCacheReset('user-avatar', resetCache)

  return { getAvatars, resetCache }
})

/** Undefined if the image fails to load. */
async function loadPhoto(address: string) {
  const photo = new Image()
  photo.crossOrigin = 'anonymous'
  photo.src = address
  try {
    await photo.decode()
    return photo
  } catch {
    return undefined
  }
}

function drawPhoto(context: CanvasRenderingContext2D, photo: HTMLImageElement) {
  const { width, height } = context.canvas
  const disc = discOf(context, 1)
  context.fillStyle = '#fff'
  context.fill(disc)
  // Covers the disc, but a small photo is not blown up.
  const scale = Math.max(1, Math.min(photo.naturalWidth / width, photo.naturalHeight / height))
  const [across, down] = [photo.naturalWidth / scale, photo.naturalHeight / scale]
  context.save()
  context.clip(disc)
  context.drawImage(photo, (width - across) / 2, (height - down) / 2, across, down)
  context.restore()
  context.strokeStyle = '#000'
  context.lineWidth = 1
  context.stroke(disc)
}

function drawInitials(context: CanvasRenderingContext2D, name: string, font: string) {
  const { width, height } = context.canvas
  const disc = discOf(context, 2)
  context.fillStyle = '#6C7689'
  context.fill(disc)
  context.strokeStyle = '#fff'
  context.lineWidth = 2
  context.stroke(disc)
  context.fillStyle = '#fff'
  context.font = font
  context.textAlign = 'center'
  context.fillText(getInitials(name), width / 2, height / 2 + 4)
}

/** A centred circle as high as the canvas, less the margin. */
function discOf({ canvas: { width, height } }: CanvasRenderingContext2D, margin: number) {
  const disc = new Path2D()
  disc.arc(width / 2, height / 2, height / 2 - margin, 0, 2 * Math.PI)
  return disc
}
