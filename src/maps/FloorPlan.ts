import OlMap, { type FrameState } from 'ol/Map.js'
import Overlay from 'ol/Overlay.js'
import View, { type AnimationOptions } from 'ol/View.js'
import type { Coordinate } from 'ol/coordinate.js'
import { easeOut } from 'ol/easing.js'
import { createEmpty, extend, getCenter, isEmpty } from 'ol/extent.js'
import MouseWheelZoom from 'ol/interaction/MouseWheelZoom.js'
import { defaults as defaultInteractions } from 'ol/interaction/defaults.js'
import type BaseLayer from 'ol/layer/Base.js'
import Layer from 'ol/layer/Layer.js'
import Projection from 'ol/proj/Projection.js'
import { apply } from 'ol/transform.js'
import type { ColleagueMarker } from './colleagueMarker'
import type { LayerStyle } from './layers/layerStyles'
import { isDark, readMapColours } from './mapColours'
import type { Objection } from './layers/objections'
import { MarkPainter, markSizes, pixelRatio, type Pin } from './MarkPainter'
import { MarkSheet, type Painting } from './MarkSheet'
import { placeAt, placesOnPlan, spacingOf, type PlaceOnPlan } from './placesOnPlan'
import type { Plan, PlanPicture } from './plan'

export interface Press {
  locationId?: number
  /** In pixels of the map. */
  x: number
  y: number
}

interface Fitting {
  /** The maximum zoom level; defaults to the current one. */
  maxZoom?: number
  duration?: number
}

interface FloorPlanOptions {
  element: HTMLElement
  onPick: (pick: Press) => void
  onMove: (isMoving: boolean) => void
  /** Called when a large resize has reset the view to the whole plan. */
  onWhole: () => void
  /** Allows panning beyond the picture's edges, which the sign-post may need. */
  isOpenGround?: boolean
}

/** The maximum distance between a click and the place that it picks, in pixels. */
const PICK_TOLERANCE = 100
/** Half the size of a touch target, in pixels. */
const FINGER = 22
/** Zoom levels, in even steps from the whole picture to an eighth of it. */
const LEVELS = [1, 25 / 32, 18 / 32, 11 / 32, 4 / 32]
/** In the picture's pixels. */
const PAN_STEP = 20
/** How long the map takes to move, in milliseconds. */
const MOVE = 250
/** Padding around the places in `fit`, in pixels, clockwise from the top. */
const PADDING = [32, 16, 2, 16]
const INTO_VIEW = { animation: { duration: MOVE } }
/** From the middle of a place to the tip of the sign-post, in pixels. */
const POST_HEIGHT = 24
/** The styles that affect the place marks, not only the pins and faces above them. */
const PLACE_STYLES = ['availability', 'location_icon'] as const
/** The z-indexes of the layers above the picture. */
const ORDER = { places: 1, scripts: 2, found: 3, people: 4 }

/**
 * The picture of a floor with its places. Keep instances out of Vue's reactivity: ol compares
 * objects by identity, and a proxy is another object.
 */
export class FloorPlan {
  /** By location id, the big ones first. */
  places = new Map<number, PlaceOnPlan>()
  /** Ids of the taken places; undefined while availability is unknown. */
  occupied?: ReadonlySet<number>
  /** The container for the card shown above a place. */
  readonly signPost = document.createElement('div')

  private readonly map: OlMap
  private readonly post: Overlay
  private readonly postSize = new ResizeObserver(() => this.bringPostIntoView())
  private readonly found: Layer
  private readonly marks = new MarkSheet({
    zIndex: ORDER.places,
    reach: 24,
    paint: (painting) => this.paintPlaces(painting),
  })
  private readonly above = new MarkSheet({
    zIndex: ORDER.people,
    reach: 72,
    paint: (painting) => this.paintPeople(painting),
  })
  private readonly ground = document.createElement('div')
  private ring = document.createElement('div')
  private picture: PlanPicture = { image: new Image(), width: 0, height: 0 }
  private painter: MarkPainter
  /** The typical distance between neighbouring places, in the picture's pixels. */
  private spacing = Infinity
  private marked: ReadonlySet<LayerStyle['id']> = new Set()
  private pins: { id: number; kind: Pin }[] = []
  private people = new Map<number, ColleagueMarker>()
  private foundAt?: number
  /** As of the last rest, since ol zooms in by itself before it reports that the map has grown. */
  private isWhole = true
  private pointedAt?: number
  private readonly isOpenGround?: boolean
  /** The middle of the map, in pixels relative to its offset parent. */
  private middle: readonly [number, number]
  /** Administrators' layers, by key. */
  private readonly layers = new Map<string, BaseLayer>()
  private readonly objections = new Map<string, ReadonlyMap<number, Objection>>()

  constructor({ element, onPick, onMove, onWhole, isOpenGround }: FloorPlanOptions) {
    this.isOpenGround = isOpenGround
    this.ground.className = 'floor-plan-ground'
    this.painter = this.makePainter()
    this.post = new Overlay({
      element: this.signPost,
      positioning: 'bottom-center',
      offset: [0, -POST_HEIGHT],
    })
    this.postSize.observe(this.signPost)
    this.found = new Layer({ render: (frame) => this.placeRing(frame), zIndex: ORDER.found })
    this.map = new OlMap({
      target: element,
      pixelRatio: pixelRatio(),
      controls: [],
      // By default, a focusable map pans and zooms only while it has focus.
      interactions: defaultInteractions({ onFocusOnly: false }),
      layers: [
        new Layer({ render: (frame) => this.placePicture(frame) }),
        this.marks.layer,
        this.found,
        this.above.layer,
      ],
      overlays: [this.post],
    })
    // Not 'singleclick', which waits 250 ms for a second click.
    this.map.on('click', ({ coordinate, pixel: [x = 0, y = 0] }) =>
      onPick({ locationId: this.placeAt(coordinate), x, y }),
    )
    this.middle = middleOf(element)
    this.map.on('movestart', () => onMove(true))
    this.map.on('moveend', () => {
      const view = this.map.getView()
      const outermost = view.getMaxResolution()
      const whole = this.wholeResolution()
      this.isWhole = (view.getResolution() ?? 0) >= Math.min(outermost, whole)
      // The levels may stem from before a resize.
      if (this.isWhole && outermost !== whole) this.showWhole()
      onMove(false)
    })
    this.map.on('change:size', () => {
      const view = this.map.getView()
      const [x, y] = this.middle
      this.middle = middleOf(element)
      if (!this.hasFittingLevels()) {
        this.showWhole()
        onWhole()
        return
      }
      // ol refuses a level that would show more than the plan, as the outermost one may by now.
      const levels = view.getResolutions()
      if (levels) levels[0] = this.wholeResolution()
      if (view.getAnimating()) {
        // Setting the center would stop it half way.
        return
      } else if (this.isWhole) {
        this.showWhole()
      } else {
        // Keep the plan at the same screen position, whichever edge has moved.
        const resolution = view.getResolution() ?? 1
        const [right = 0, up = 0] = view.getCenter() ?? []
        view.setCenter([
          right + (this.middle[0] - x) * resolution,
          up - (this.middle[1] - y) * resolution,
        ])
      }
    })
  }

  /** A new picture resets the view to the whole plan; the same picture keeps the view. */
  setPlan({ locationCoords }: Plan, picture: PlanPicture) {
    const places = placesOnPlan(locationCoords, picture.height)
    this.places = new Map(places.map((place) => [place.id, place]))
    this.spacing = spacingOf(places)
    this.pointedAt = undefined
    this.keepLayers([])
    const extent = createEmpty()
    for (const place of places) extend(extent, place.extent)
    this.marks.setExtent(extent)
    this.above.setExtent(extent)
    if (picture !== this.picture) {
      this.picture = picture
      this.showWhole()
    }
    this.map.render()
  }

  setOccupied(ids: ReadonlySet<number> | undefined) {
    const { occupied } = this
    this.occupied = ids
    if (!occupied || !ids) return this.marks.repaint()
    for (const { id, extent } of this.places.values())
      if (occupied.has(id) !== ids.has(id)) this.marks.repaint(extent)
  }

  setColleagues(markers: readonly ColleagueMarker[]) {
    this.people = new Map(markers.map((marker) => [marker.locationid, marker]))
    this.marks.repaint()
    this.showAbove()
  }

  setMarks(styles: readonly LayerStyle[]) {
    const idsOf = (wanted: LayerStyle['id']) =>
      styles.flatMap(({ id, locations = [] }) => (id === wanted ? locations : []))
    const marked = new Set(styles.map(({ id }) => id))
    const isSame = PLACE_STYLES.every((id) => marked.has(id) === this.marked.has(id))
    this.marked = marked
    if (!isSame) this.marks.repaint()
    const [pointedAt] = idsOf('overlay')
    this.pins = (['location_current', 'location_selected'] as const).flatMap((kind) =>
      idsOf(kind)
        // The sign-post replaces the pin of the current place.
        .filter((id) => id !== pointedAt || kind === 'location_selected')
        .map((id) => ({ id, kind })),
    )
    // Only on a change, since this also pans the map, which may have been moved since.
    if (pointedAt !== this.pointedAt) {
      this.pointedAt = pointedAt
      this.post.setPosition(this.places.get(pointedAt ?? 0)?.middle)
      this.bringPostIntoView()
    }
    const [foundAt] = idsOf('location_current_colleague')
    if (foundAt !== this.foundAt) {
      this.foundAt = foundAt
      // A new element restarts the animation.
      this.ring = document.createElement('div')
      this.ring.className = 'floor-plan-found'
    }
    this.found.setVisible(this.places.has(foundAt ?? 0))
    this.showAbove()
  }

  /** Waits until the map is at rest, so as not to interrupt another movement. */
  private bringPostIntoView() {
    this.map.once('rendercomplete', () =>
      requestAnimationFrame(() => {
        // The map may have been disposed meanwhile.
        if (!this.map.getTargetElement()) return
        // The view may have moved since that frame; update the sign-post's position first.
        this.map.renderSync()
        this.post.panIntoView(INTO_VIEW)
      }),
    )
    this.map.render()
  }

  /** Hides the layer while it is empty: an empty canvas costs as much as a full one. */
  private showAbove() {
    this.above.layer.setVisible(this.people.size + this.pins.length > 0)
    this.above.repaint()
  }

  /** Removes the administrators' layers, except those with these keys. */
  keepLayers(keys: readonly string[]) {
    for (const [key, layer] of this.layers) if (!keys.includes(key)) this.map.removeLayer(layer)
    for (const key of this.layers.keys()) if (!keys.includes(key)) this.layers.delete(key)
    for (const key of this.objections.keys())
      if (!keys.includes(key) && this.objections.delete(key)) this.marks.repaint()
  }

  /** Adds an ol layer, replacing the previous one with this key. */
  showLayer(key: string, layer: BaseLayer) {
    const former = this.layers.get(key)
    if (former) this.map.removeLayer(former)
    layer.setZIndex(ORDER.scripts)
    this.layers.set(key, layer)
    this.map.addLayer(layer)
  }

  /** Marks the places at which a rule objects, by their ids. */
  showObjections(key: string, objections: ReadonlyMap<number, Objection>) {
    this.objections.set(key, objections)
    this.marks.repaint()
  }

  /** The kinds of objection that apply to any place on the plan. */
  get objectionKinds(): ReadonlySet<Objection> {
    const marked = [...this.objections.values()].flatMap((each) => [...each])
    return new Set(marked.flatMap(([id, kind]) => (this.places.has(id) ? kind : [])))
  }

  /** Call when the theme changes. */
  recolour() {
    this.painter = this.makePainter()
    this.marks.repaint()
    this.above.repaint()
  }

  setWheelZoom(isOn: boolean) {
    this.map.getInteractions().forEach((interaction) => {
      if (interaction instanceof MouseWheelZoom) interaction.setActive(isOn)
    })
  }

  zoomBy(delta: 1 | -1) {
    const view = this.map.getView()
    const zoom = view.getZoom()
    if (zoom === undefined) return
    this.animate({ zoom: view.getConstrainedZoom(zoom + delta, delta) })
  }

  zoomExtent() {
    this.animate({ zoom: 0, center: getCenter(this.extent()), rotation: 0 })
  }

  pan(right: number, up: number) {
    const [x = 0, y = 0] = this.map.getView().getCenter() ?? []
    this.animate({ center: [x + right * PAN_STEP, y + up * PAN_STEP] })
  }

  /** Brings places into view. */
  fit(ids: Iterable<number>, { maxZoom, duration = 500 }: Fitting = {}) {
    const extent = createEmpty()
    for (const id of ids) extend(extent, this.places.get(id)?.extent ?? createEmpty())
    if (isEmpty(extent)) return
    const view = this.map.getView()
    // The sign-post may still be panning into view.
    view.cancelAnimations()
    view.fit(extent, {
      padding: PADDING,
      maxZoom: maxZoom ?? view.getZoom(),
      duration: withMotion(duration),
      easing: easeOut,
    })
  }

  /** Moves only if the place is out of sight. */
  reveal(id: number) {
    const pixel = this.map.getPixelFromCoordinate([...(this.places.get(id)?.middle ?? [])])
    const [width = 0, height = 0] = this.map.getSize() ?? []
    const [x = -1, y = -1] = pixel ?? []
    const isSeen = x > FINGER && y > FINGER && x < width - FINGER && y < height - FINGER
    if (!isSeen) this.fit([id])
  }

  /** Picks at the middle of the map, for keyboard users. */
  pickMiddle(): Press {
    const [width = 0, height = 0] = this.map.getSize() ?? []
    const center = this.map.getView().getCenter()
    return { locationId: center && this.placeAt(center), x: width / 2, y: height / 2 }
  }

  dispose() {
    this.postSize.disconnect()
    this.map.dispose()
  }

  private makePainter() {
    this.ground.classList.toggle('is-dark', isDark())
    const { fontFamily } = getComputedStyle(document.body)
    return new MarkPainter(readMapColours(), fontFamily, () => this.above.repaint())
  }

  private sizesAt(resolution: number) {
    return markSizes(this.spacing / resolution)
  }

  private paintPlaces({ context, toPixel, isWanted, resolution }: Painting) {
    const { radius } = this.sizesAt(resolution)
    for (const objections of this.objections.values()) {
      for (const [id, kind] of objections) {
        const place = this.places.get(id)
        if (!place || !isWanted(place.extent)) continue
        const corners = place.corners.map(toPixel)
        this.painter.objection(context, toPixel(place.middle), corners, kind, radius)
      }
    }
    if (!this.canPick()) return
    const saysFree = this.marked.has('availability') && this.occupied
    for (const { id, middle, corners, extent, holdsOthers } of this.places.values()) {
      // A place that contains others gets no mark: their marks show what is free.
      if (holdsOthers || !isWanted(extent)) continue
      const state = saysFree ? (saysFree.has(id) ? 'taken' : 'free') : 'plain'
      if (corners.length) this.painter.room(context, corners.map(toPixel), state)
      // A face takes the place of the mark.
      if (!this.people.has(id)) this.painter.place(context, toPixel(middle), state, radius)
    }
  }

  private paintPeople({ context, toPixel, resolution }: Painting) {
    const { radius, face } = this.sizesAt(resolution)
    for (const person of this.people.values()) {
      const place = this.places.get(person.locationid)
      if (place) this.painter.face(context, toPixel(place.middle), person, face)
    }
    for (const { id, kind } of this.pins) {
      const place = this.places.get(id)
      if (!place) continue
      const [x = 0, y = 0] = toPixel(place.middle)
      const person = this.people.get(id)
      const mark = person ? face / 2 + (person.isYou ? 3 : 0) : place.holdsOthers ? -2 : radius
      this.painter.pin(context, [x, y - mark - 2], kind)
    }
  }

  /** ol lets a layer bring its own element: the browser moves it without painting it again. */
  private placePicture({ viewState: { center, resolution, rotation }, size }: FrameState) {
    const { picture } = this
    const { style } = picture.image
    const [width = 0, height = 0] = size
    const [x = 0, y = 0] = center
    const left = x / resolution
    const top = (picture.height - y) / resolution
    if (!this.ground.contains(picture.image)) this.ground.replaceChildren(picture.image)
    // A real size instead of a scale keeps an SVG sharp.
    style.width = `${picture.width / resolution}px`
    style.height = `${picture.height / resolution}px`
    style.transformOrigin = `${left}px ${top}px`
    style.transform = `translate(${width / 2 - left}px, ${height / 2 - top}px) rotate(${rotation}rad)`
    return this.ground
  }

  private placeRing({ coordinateToPixelTransform, viewState: { resolution } }: FrameState) {
    const middle = this.places.get(this.foundAt ?? 0)?.middle ?? [0, 0]
    const [x, y] = apply(coordinateToPixelTransform, [...middle])
    this.ring.style.translate = `${x}px ${y}px`
    this.ring.style.setProperty('--radius', `${this.sizesAt(resolution).face / 2 + 9}px`)
    return this.ring
  }

  private extent() {
    return [0, 0, this.picture.width, this.picture.height]
  }

  private showWhole() {
    const whole = this.wholeResolution()
    if (!whole) return
    const extent = this.extent()
    this.map.setView(
      new View({
        projection: new Projection({ code: 'vx3_base_image', units: 'pixels', extent }),
        resolutions: LEVELS.map((share) => share * whole),
        constrainResolution: true,
        extent: this.isOpenGround ? undefined : extent,
        showFullExtent: true,
        center: getCenter(extent),
        zoom: 0,
      }),
    )
  }

  /** False after a large resize, such as rotating the phone; a small one keeps the view. */
  private hasFittingLevels() {
    const ratio = this.wholeResolution() / (this.map.getView().getMaxResolution() || 1)
    return ratio < 1.5 && ratio > 0.6
  }

  private wholeResolution() {
    const [width = 0, height = 0] = this.map.getSize() ?? []
    const { picture } = this
    return width && height ? Math.max(picture.width / width, picture.height / height) : 0
  }

  private animate(target: AnimationOptions) {
    const view = this.map.getView()
    view.cancelAnimations()
    view.animate({ ...target, duration: withMotion(MOVE), easing: easeOut })
  }

  private canPick() {
    return this.marked.has('availability') || this.marked.has('location_icon')
  }

  private placeAt(coordinate: Coordinate) {
    if (!this.canPick()) return undefined
    const resolution = this.map.getView().getResolution() ?? 1
    const { radius } = this.sizesAt(resolution)
    const mark = Math.max(radius * resolution, Math.min(FINGER * resolution, this.spacing / 2))
    const farthest = PICK_TOLERANCE * resolution
    return placeAt([...this.places.values()], coordinate, { mark, farthest })
  }
}

function middleOf({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement) {
  return [offsetLeft + offsetWidth / 2, offsetTop + offsetHeight / 2] as const
}

function withMotion(duration: number) {
  return matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : duration
}
