import type { FrameState } from 'ol/Map.js'
import type { Coordinate } from 'ol/coordinate.js'
import {
  boundingExtent,
  buffer,
  containsExtent,
  createEmpty,
  extend,
  getIntersection,
  intersects,
  isEmpty,
  type Extent,
} from 'ol/extent.js'
import Layer from 'ol/layer/Layer.js'
import { apply, type Transform } from 'ol/transform.js'

/** The arguments of one paint pass. */
export interface Painting {
  context: CanvasRenderingContext2D
  resolution: number
  toPixel: (coordinate: Coordinate) => Coordinate
  /** Whether marks within this extent can reach the area being repainted. */
  isWanted: (extent: Extent) => boolean
}

interface SheetOptions {
  zIndex: number
  /** How far marks reach beyond their places, in pixels. */
  reach: number
  paint: (painting: Painting) => void
}

/** How far the map can be moved before marks are painted again, in pixels. */
const MARGIN = 200
/** The factor by which the canvas may be scaled during a zoom before it is repainted. */
const STRETCH = 1.25

/**
 * Marks on a canvas that is larger than the map and moves with it. They are repainted only where
 * they have changed, and when the view leaves the canvas or the zoom changes.
 */
export class MarkSheet {
  readonly layer: Layer
  /** The bounding box of all places. */
  private extent = createEmpty()
  /** Where marks have changed since they were painted. */
  private changed = createEmpty()
  /** The last layout: the canvas's upper left corner on the plan, and the view at that time. */
  private laid = { corner: [0, 0], resolution: 0, rotation: 0 }
  private readonly canvas = document.createElement('canvas')
  private readonly context = this.canvas.getContext('2d')

  constructor(private readonly options: SheetOptions) {
    // In an element of its own, as ol would otherwise paint its next layer on the same canvas.
    const element = document.createElement('div')
    element.className = 'floor-plan-marks'
    element.append(this.canvas)
    const render = (frame: FrameState) => {
      this.render(frame)
      return element
    }
    this.layer = new Layer({ render, zIndex: options.zIndex })
  }

  /** Call when the plan changes. */
  setExtent(extent: Extent) {
    this.extent = extent
    this.laid.resolution = 0
    this.layer.changed()
  }

  repaint(extent = this.extent) {
    extend(this.changed, extent)
    this.layer.changed()
  }

  private render(frame: FrameState) {
    if (!this.fits(frame)) this.layOut(frame)
    const [left = 0, top = 0, right = 0] = this.boxIn(frame)
    this.canvas.style.transform = `translate(${left}px, ${top}px)`
    this.canvas.style.width = `${right - left}px`
    if (!isEmpty(this.changed)) this.paintChanged(frame)
  }

  /** Where the canvas is, in the map's pixels. */
  private boxIn({ coordinateToPixelTransform, pixelRatio, viewState }: FrameState) {
    const corner = apply(coordinateToPixelTransform, [...this.laid.corner])
    // On whole pixels of the screen, or all marks would blur.
    const [left = 0, top = 0] = corner.map((at) => Math.round(at * pixelRatio) / pixelRatio)
    const scale = this.laid.resolution / viewState.resolution / pixelRatio
    return [left, top, left + this.canvas.width * scale, top + this.canvas.height * scale]
  }

  private fits(frame: FrameState) {
    const { size, viewHints, viewState } = frame
    if (viewState.rotation !== this.laid.rotation) return false
    const stretch = this.laid.resolution / viewState.resolution
    const isPassing = viewHints.some(Boolean) && isEmpty(this.changed)
    const isClear = stretch === 1 || (isPassing && stretch < STRETCH && stretch > 1 / STRETCH)
    return isClear && containsExtent(this.boxIn(frame), this.marksWithin([0, 0, ...size], frame))
  }

  /** Lays the canvas out around the current view, and schedules a full repaint. */
  private layOut(frame: FrameState) {
    const { pixelRatio, pixelToCoordinateTransform, size, viewState } = frame
    const marks = this.marksWithin(buffer([0, 0, ...size], MARGIN), frame)
    // One extra pixel, since the corner's position is rounded as the map moves.
    const [left = 0, top = 0, right = 0, bottom = 0] = isEmpty(marks) ? [] : buffer(marks, 1)
    this.canvas.width = Math.ceil((right - left) * pixelRatio)
    this.canvas.height = Math.ceil((bottom - top) * pixelRatio)
    const { resolution, rotation } = viewState
    const corner = apply(pixelToCoordinateTransform, [left, top])
    this.laid = { corner, resolution, rotation }
    this.changed = [...this.extent]
  }

  /** The part of a box in the map's pixels where there can be marks. */
  private marksWithin(box: Extent, { coordinateToPixelTransform }: FrameState) {
    if (isEmpty(this.extent)) return createEmpty()
    const marks = boxOf(this.extent, coordinateToPixelTransform)
    return getIntersection(box, buffer(marks, this.options.reach))
  }

  private paintChanged(frame: FrameState) {
    const { coordinateToPixelTransform, pixelRatio, pixelToCoordinateTransform, viewState } = frame
    const { changed, context } = this
    const { paint, reach } = this.options
    this.changed = createEmpty()
    const own = this.boxIn(frame)
    const box = getIntersection(own, buffer(boxOf(changed, coordinateToPixelTransform), reach))
    if (!context || isEmpty(box)) return
    const wanted = buffer(boxOf(box, pixelToCoordinateTransform), reach * viewState.resolution)
    const [x = 0, y = 0] = own
    const [left = 0, top = 0, right = 0, bottom = 0] = box

    context.save()
    context.scale(pixelRatio, pixelRatio)
    context.translate(-x, -y)
    context.beginPath()
    context.rect(left, top, right - left, bottom - top)
    context.clip()
    context.clearRect(left, top, right - left, bottom - top)
    paint({
      context,
      resolution: viewState.resolution,
      toPixel: (coordinate) => apply(coordinateToPixelTransform, [...coordinate]),
      isWanted: (extent) => intersects(wanted, extent),
    })
    context.restore()
  }
}

/** The smallest upright box around another one after a transform. */
function boxOf([left = 0, bottom = 0, right = 0, top = 0]: Extent, transform: Transform) {
  const corners = [
    [left, bottom],
    [right, bottom],
    [right, top],
    [left, top],
  ]
  return boundingExtent(corners.map((corner) => apply(transform, corner)))
}
