import type { FeatureLike } from 'ol/Feature.js'
import Point from 'ol/geom/Point.js'
import Polygon from 'ol/geom/Polygon.js'
import CircleStyle from 'ol/style/Circle.js'
import Fill from 'ol/style/Fill.js'
import Icon from 'ol/style/Icon.js'
import Stroke from 'ol/style/Stroke.js'
import Style from 'ol/style/Style.js'
import { getInitials } from '@/core/text/getInitials'
import type { ColleagueMarker } from './colleagueMarker'
import type { MapColours } from './mapColours'

/** "plain" says nothing about whether the place is free. */
export type PlaceState = 'free' | 'taken' | 'plain'
export type Pin = 'location_selected' | 'location_current'

type Paint = (context: CanvasRenderingContext2D) => void

/** Fill and line, the same in every theme. */
const objections = {
  refuses: ['#D5212966', '#D5212988'],
  warns: ['#fec02f66', '#f79c30'],
}

const PIN = { width: 32, height: 41 }

/** How wide the marks are where neighbouring places lie so many pixels apart on the screen. */
export function markerSizes(distance: number) {
  return {
    radius: within(Math.round(0.56 * distance) / 2, 5, 12),
    face: within(2 * Math.round(0.45 * distance), 24, 40),
  }
}

function within(value: number, least: number, most: number) {
  return Math.min(most, Math.max(least, value))
}

/**
 * The looks of all marks, each painted once. Their sizes are pixels of the screen, whatever the
 * plan's scale.
 */
export class MapMarkers {
  private readonly styles = new Map<string, Style>()
  private readonly faces = new Map<ColleagueMarker, Map<number, Style>>()

  constructor(
    private readonly colours: MapColours,
    private readonly font: string,
  ) {}

  /** A disc for free, a ring with a bar for taken: no colour is needed to tell them apart. */
  place(state: PlaceState, radius: number) {
    return this.once(`${state} ${radius}`, () =>
      iconStyle(2 * radius + 4, 2 * radius + 4, (context) => {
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
      }),
    )
  }

  room(state: PlaceState) {
    return this.once(`room ${state}`, () => {
      const isFree = state === 'free'
      const color = isFree ? this.colours.free : this.colours.taken
      const fill = new Fill({ color: faded(color, isFree ? 0.16 : 0.12) })
      return new Style({ fill, stroke: new Stroke({ color, width: isFree ? 2 : 1 }) })
    })
  }

  /** Around the mark of a place that an administrator's rule refuses or advises against. */
  objection(outcome: keyof typeof objections, radius: number) {
    return this.once(`${outcome} ${radius}`, () => {
      const [color, line] = objections[outcome]
      const fill = new Fill({ color })
      const stroke = new Stroke({ color: line, width: 1 })
      return new Style({ fill, stroke, image: new CircleStyle({ radius: radius + 6, fill }) })
    })
  }

  /** Its tip stands so many pixels above the middle of the place. */
  pin(kind: Pin, above: number) {
    return this.once(`${kind} ${above}`, () =>
      iconStyle(PIN.width, PIN.height, (context) => this.paintPin(context, kind), [
        0,
        above + PIN.height / 2 - 1,
      ]),
    )
  }

  /** `onPicture` is called when a picture has arrived that the style lacks. */
  face(person: ColleagueMarker, width: number, onPicture: () => void) {
    const known = this.faces.get(person) ?? new Map<number, Style>()
    this.faces.set(person, known)
    const style = known.get(width)
    if (style) return style
    const picture = this.picture(person, () => {
      known.clear()
      onPicture()
    })
    const made = iconStyle(width + 10, width + 10, (context) =>
      this.paintFace(context, person, width / 2, picture),
    )
    known.set(width, made)
    return made
  }

  private readonly pictures = new Map<string, HTMLImageElement>()

  private picture({ profilepic, count = 1 }: ColleagueMarker, onLoad: () => void) {
    if (!profilepic || count > 1) return undefined
    let picture = this.pictures.get(profilepic)
    if (!picture) {
      picture = new Image()
      picture.src = profilepic
      this.pictures.set(profilepic, picture)
    }
    if (!picture.complete) picture.addEventListener('load', onLoad, { once: true })
    return picture.complete && picture.naturalWidth ? picture : undefined
  }

  private paintFace(
    context: CanvasRenderingContext2D,
    { name, count = 1, isYou }: ColleagueMarker,
    radius: number,
    picture?: HTMLImageElement,
  ) {
    const { halo, accent, person, onPerson, count: dark, onCount } = this.colours
    if (isYou) {
      disc(context, radius + 5, halo)
      disc(context, radius + 3, accent)
    } else disc(context, radius + 2, halo)
    disc(context, radius, count > 1 ? dark : person)
    if (picture) {
      context.clip()
      cover(context, picture, 2 * radius)
      return
    }
    context.fillStyle = count > 1 ? onCount : onPerson
    context.font = `600 ${Math.max(10, 0.76 * radius)}px ${this.font}`
    context.textAlign = 'center'
    context.textBaseline = 'middle'
    context.fillText(count > 1 ? String(count) : getInitials(name), 0, 1)
  }

  private paintPin(context: CanvasRenderingContext2D, kind: Pin) {
    const { halo, accent, onAccent } = this.colours
    context.translate(0, PIN.height / 2 - 1)
    context.fillStyle = accent
    context.strokeStyle = halo
    context.lineWidth = 2
    const shape = new Path2D('M0 0C-5-8-15-14-15-24A15 15 0 0 1 15-24C15-14 5-8 0 0z')
    context.stroke(shape)
    context.fill(shape)
    context.translate(0, -24)
    if (kind === 'location_current') return disc(context, 5, onAccent)
    context.strokeStyle = onAccent
    context.lineWidth = 2.5
    context.lineCap = context.lineJoin = 'round'
    context.stroke(new Path2D('M-5 0l3.5 3.5 6.5-7'))
  }

  private once(key: string, make: () => Style) {
    const known = this.styles.get(key)
    if (known) return known
    const made = make()
    this.styles.set(key, made)
    return made
  }
}

/** An icon has no place on an outline, only on a point. */
export function middleOf(place: FeatureLike) {
  const geometry = place.getGeometry()
  if (geometry instanceof Polygon) return geometry.getInteriorPoint()
  return geometry instanceof Point ? geometry : undefined
}

/** `paint` draws around the middle, in pixels of the page. */
function iconStyle(width: number, height: number, paint: Paint, displacement = [0, 0]) {
  const ratio = devicePixelRatio
  const img = document.createElement('canvas')
  img.width = Math.ceil(width * ratio)
  img.height = Math.ceil(height * ratio)
  const context = img.getContext('2d')
  if (context) {
    context.translate(img.width / 2, img.height / 2)
    context.scale(ratio, ratio)
    paint(context)
  }
  return new Style({
    geometry: middleOf,
    image: new Icon({ img, scale: 1 / ratio, displacement }),
  })
}

function disc(context: CanvasRenderingContext2D, radius: number, color: string) {
  context.fillStyle = color
  context.beginPath()
  context.arc(0, 0, radius, 0, 2 * Math.PI)
  context.fill()
}

function cover(context: CanvasRenderingContext2D, picture: HTMLImageElement, width: number) {
  const { naturalWidth, naturalHeight } = picture
  const scale = width / Math.min(naturalWidth, naturalHeight)
  const [across, down] = [naturalWidth * scale, naturalHeight * scale]
  context.drawImage(picture, -across / 2, -down / 2, across, down)
}

function faded(color: string, strength: number) {
  const [red = '0', green = '0', blue = '0'] = color.match(/[\d.]+/g) ?? []
  return [Number(red), Number(green), Number(blue), strength]
}
