import { getInitials } from '@/core/text/getInitials'
import type { ColleagueMarker } from './colleagueMarker'
import { objectionColours, type Objection } from './layers/objections'
import type { MapColours } from './mapColours'

/** "plain" says nothing about whether the place is free. */
export type PlaceState = 'free' | 'taken' | 'plain'
export type Pin = 'location_selected' | 'location_current'

type Context = CanvasRenderingContext2D
type Point = readonly number[]

/** Capped at 2: a higher ratio looks the same, but slows phones down. */
export const pixelRatio = () => Math.min(devicePixelRatio, 2)

/** Mark sizes for a given on-screen distance between neighbouring places, all in pixels. */
export function markSizes(distance: number) {
  return {
    radius: within(Math.round(0.56 * distance) / 2, 5, 12),
    face: within(2 * Math.round(0.45 * distance), 24, 40),
  }
}

function within(value: number, least: number, most: number) {
  return Math.min(most, Math.max(least, value))
}

/** Paints the marks on a plan. Each variant is painted once, cached and then copied. */
export class MarkPainter {
  private readonly stamps = new Map<string, HTMLCanvasElement>()
  private readonly pictures = new Map<string, HTMLImageElement>()
  private readonly ratio = pixelRatio()

  constructor(
    private readonly colours: MapColours,
    private readonly font: string,
    /** Called when a profile picture has loaded. */
    private readonly onPicture: () => void,
  ) {}

  /** A disc for free, a ring with a bar for taken: no colour is needed to tell them apart. */
  place(context: Context, at: Point, state: PlaceState, radius: number) {
    this.stamp(context, at, `${state} ${radius}`, 2 * radius + 4, (context) => {
      const { halo, free, taken } = this.colours
      disc(context, radius + 2, halo)
      if (state !== 'taken') return disc(context, radius, state === 'free' ? free : taken)
      context.strokeStyle = taken
      context.lineWidth = radius < 8 ? 1.5 : 2
      context.lineCap = 'round'
      context.beginPath()
      context.arc(0, 0, radius - context.lineWidth / 2, 0, 2 * Math.PI)
      context.moveTo(-0.42 * radius, 0)
      context.lineTo(0.42 * radius, 0)
      context.stroke()
    })
  }

  room(context: Context, corners: readonly Point[], state: PlaceState) {
    const isFree = state === 'free'
    trace(context, corners)
    context.fillStyle = context.strokeStyle = isFree ? this.colours.free : this.colours.taken
    context.lineWidth = isFree ? 2 : 1
    context.globalAlpha = isFree ? 0.16 : 0.12
    context.fill()
    context.globalAlpha = 1
    context.stroke()
  }

  /** Painted around a mark of this radius, or over a room's whole outline. */
  objection(
    context: Context,
    at: Point,
    corners: readonly Point[],
    kind: Objection,
    radius: number,
  ) {
    const { fill, line } = objectionColours[kind]
    context.fillStyle = fill
    context.strokeStyle = line
    context.lineWidth = 1
    if (corners.length) trace(context, corners)
    else {
      context.beginPath()
      context.arc(at[0] ?? 0, at[1] ?? 0, radius + 6, 0, 2 * Math.PI)
    }
    context.fill()
    context.stroke()
  }

  /** The given point is the pin's tip. */
  pin(context: Context, [x = 0, y = 0]: Point, kind: Pin) {
    const height = 41
    this.stamp(context, [x, y + 1 - height / 2], kind, height, (context) => {
      const { halo, accent, onAccent } = this.colours
      context.translate(0, height / 2 - 1)
      const shape = new Path2D('M0 0C-5-8-15-14-15-24A15 15 0 0 1 15-24C15-14 5-8 0 0z')
      context.fillStyle = accent
      context.strokeStyle = halo
      context.lineWidth = 2
      // oxlint-disable-next-line unicorn/no-array-fill-with-reference-type -- a canvas, not an array
      context.fill(shape)
      context.stroke(shape)
      context.translate(0, -24)
      if (kind === 'location_current') return disc(context, 5, onAccent)
      context.strokeStyle = onAccent
      context.lineWidth = 2.5
      context.lineCap = context.lineJoin = 'round'
      context.stroke(new Path2D('M-5 0l3.5 3.5 6.5-7'))
    })
  }

  face(context: Context, at: Point, person: ColleagueMarker, width: number) {
    const { name = '', count = 1, isYou = false, profilepic = '' } = person
    const picture = count > 1 ? undefined : this.picture(profilepic)
    const text = count > 1 ? String(count) : getInitials(name)
    const radius = width / 2
    const look = [picture?.src ?? text, count > 1, isYou, width].join()
    this.stamp(context, at, look, width + 10, (context) => {
      const { halo, accent, person, onPerson, count: crowd, onCount } = this.colours
      if (isYou) disc(context, radius + 5, halo)
      disc(context, radius + (isYou ? 3 : 2), isYou ? accent : halo)
      disc(context, radius, count > 1 ? crowd : person)
      if (picture) {
        context.clip()
        return cover(context, picture, width)
      }
      context.fillStyle = count > 1 ? onCount : onPerson
      context.font = `600 ${Math.max(10, 0.38 * width)}px ${this.font}`
      context.textAlign = 'center'
      context.textBaseline = 'middle'
      context.fillText(text, 0, 1)
    })
  }

  /** Undefined while the picture is loading, or if it failed. */
  private picture(address: string) {
    if (!address) return undefined
    let picture = this.pictures.get(address)
    if (!picture) {
      picture = new Image()
      picture.addEventListener('load', this.onPicture)
      picture.src = address
      this.pictures.set(address, picture)
    }
    return picture.complete && picture.naturalWidth ? picture : undefined
  }

  /** `paint` gets a square canvas of that width, with the origin in its middle. */
  private stamp(
    context: Context,
    [x = 0, y = 0]: Point,
    look: string,
    width: number,
    paint: (context: Context) => void,
  ) {
    const { ratio } = this
    const pixels = Math.ceil(width * ratio)
    let stamp = this.stamps.get(look)
    if (!stamp) {
      stamp = document.createElement('canvas')
      stamp.width = stamp.height = pixels
      this.stamps.set(look, stamp)
      const own = stamp.getContext('2d')
      own?.translate(pixels / 2, pixels / 2)
      own?.scale(ratio, ratio)
      if (own) paint(own)
    }
    // On whole pixels, or its edges would blur.
    const left = Math.round(x * ratio - pixels / 2) / ratio
    const top = Math.round(y * ratio - pixels / 2) / ratio
    context.drawImage(stamp, left, top, pixels / ratio, pixels / ratio)
  }
}

function trace(context: Context, corners: readonly Point[]) {
  context.beginPath()
  for (const [x = 0, y = 0] of corners) context.lineTo(x, y)
}

function disc(context: Context, radius: number, color: string) {
  context.fillStyle = color
  context.beginPath()
  context.arc(0, 0, radius, 0, 2 * Math.PI)
  context.fill()
}

function cover(context: Context, picture: HTMLImageElement, width: number) {
  const { naturalWidth, naturalHeight } = picture
  const scale = width / Math.min(naturalWidth, naturalHeight)
  const [across, down] = [naturalWidth * scale, naturalHeight * scale]
  context.drawImage(picture, -across / 2, -down / 2, across, down)
}
