import Feature from 'ol/Feature.js'
import OlMap, { type FrameState } from 'ol/Map.js'
import Overlay from 'ol/Overlay.js'
import View, { type AnimationOptions } from 'ol/View.js'
import { distance as distanceOf, type Coordinate } from 'ol/coordinate.js'
import { easeOut } from 'ol/easing.js'
import { containsExtent, createEmpty, extend, getArea, getCenter, isEmpty } from 'ol/extent.js'
import Point from 'ol/geom/Point.js'
import Polygon from 'ol/geom/Polygon.js'
import MouseWheelZoom from 'ol/interaction/MouseWheelZoom.js'
import { defaults as defaultInteractions } from 'ol/interaction/defaults.js'
import Layer from 'ol/layer/Layer.js'
import VectorLayer from 'ol/layer/Vector.js'
import Projection from 'ol/proj/Projection.js'
import VectorSource from 'ol/source/Vector.js'
import type { StyleLike } from 'ol/style/Style.js'
import { apply } from 'ol/transform.js'
import type { ColleagueMarker } from './colleagueMarker'
import type { LayerStyle } from './layerStyles'
import { isDark, readMapColours } from './mapColours'
import { MapMarkers, markerSizes, middleOf, type PlaceState } from './MapMarkers'
import type { Plan } from './plan'

export type Place = Feature<Point | Polygon>

export interface Pick {
  locationId?: number
  /** In pixels of the map. */
  x: number
  y: number
}

interface Fitting {
  /** In pixels, clockwise from the top. */
  padding: [number, number, number, number]
  /** The level beyond which it doesn't go nearer; without it, the present one. */
  maxZoom?: number
  duration?: number
}

interface Objection {
  id: number
  outcome: 'warns' | 'refuses'
}

interface FloorPlanOptions {
  element: HTMLElement
  onPick: (pick: Pick) => void
  onMove: (isMoving: boolean) => void
}

/** How far from a place, in pixels, it can still be meant. */
const PICK_TOLERANCE = 100
/** Even steps from the whole picture to an eighth of it. */
const LEVELS = [1, 25 / 32, 18 / 32, 11 / 32, 4 / 32]
/** In the picture's pixels. */
const PAN_STEP = 20
/** How long the map takes to move, in milliseconds. */
const MOVE = 250
/** From the middle of a place to the tip of what stands above it, in pixels. */
const POST_HEIGHT = 24
/** Half of what a finger needs, in pixels. */
const FINGER = 22

/** From the lowest, above the picture. */
const ORDER = { rules: 1, places: 2, reports: 3, faces: 10, found: 11, pins: 12 }

/**
 * The picture of a floor with its places. Keep instances out of Vue's reactivity: ol compares
 * objects by identity, and a proxy is another object.
 */
export class FloorPlan {
  /** By location id. Administrators' scripts receive these very features. */
  places = new Map<number, Place>()
  /** Whatever shall stand above a place is put in here. */
  readonly signPost = document.createElement('div')

  private readonly map: OlMap
  private readonly source = new VectorSource<Place>()
  private readonly faces = new VectorSource()
  private readonly pins = new VectorSource()
  private readonly found = new Layer({
    render: (frame) => this.placeRing(frame),
    zIndex: ORDER.found,
    visible: false,
  })
  private readonly post: Overlay
  private readonly ground = document.createElement('div')
  private ring = document.createElement('div')
  private picture = new Image()
  private markers: MapMarkers
  /** What the places show of themselves. */
  private shown?: 'occupancy' | 'places'
  private knowsOccupancy = false
  /** Those that hold others. */
  private around = new Set<Place>()
  /** What scripts have drawn, by the layer's key. */
  private readonly scriptLayers = new Map<string, VectorLayer>()
  private people = new Map<number, ColleagueMarker>()
  /** From one place to the next, in the picture's pixels. */
  private spacing = Infinity
  /** Where the sign-post stands. */
  private pointedAt?: number

  constructor({ element, onPick, onMove }: FloorPlanOptions) {
    this.ground.className = 'floor-plan-ground'
    this.markers = this.makeMarkers()
    this.post = new Overlay({
      element: this.signPost,
      positioning: 'bottom-center',
      offset: [0, -POST_HEIGHT],
      autoPan: { animation: { duration: MOVE } },
    })
    this.map = new OlMap({
      target: element,
      controls: [],
      // Left to itself, a focusable map moves only while it has the focus.
      interactions: defaultInteractions({ onFocusOnly: false }),
      layers: [
        new Layer({ render: (frame) => this.placePicture(frame) }),
        markLayer(this.source, ORDER.places, (place, resolution) =>
          this.placeStyle(place as Place, resolution),
        ),
        markLayer(this.faces, ORDER.faces, (face, resolution) =>
          this.markers.face(face.get('person'), this.sizesAt(resolution).face, () =>
            this.faces.changed(),
          ),
        ),
        this.found,
        markLayer(this.pins, ORDER.pins, (pin, resolution) =>
          this.markers.pin(pin.get('kind'), this.heightOf(pin.get('locid'), resolution)),
        ),
      ],
      overlays: [this.post],
    })
    // Not 'singleclick', which waits 250 ms for a second click.
    this.map.on('click', ({ coordinate, pixel: [x = 0, y = 0] }) =>
      onPick({ locationId: this.placeAt(coordinate), x, y }),
    )
    this.map.on('movestart', () => onMove(true))
    this.map.on('moveend', () => onMove(false))
    this.map.on('change:size', () => this.adaptLevels())
  }

  /** Occupancy and markers start afresh. Another picture is shown whole, the same one stays as it is. */
  setPlan({ locationCoords }: Plan, picture: HTMLImageElement) {
    const isOther = picture !== this.picture
    this.picture = picture
    const places = [...locationCoords].map(([id, list]) => makePlace(id, list, picture))
    // Small ones lie on top and are picked first: a room in its zone, a desk in its room.
    places.sort((a, b) => areaOf(b) - areaOf(a))
    this.places = new Map(places.map((place) => [Number(place.get('locid')), place]))
    this.keepLayers([])
    this.people.clear()
    this.pointedAt = undefined
    this.faces.clear(true)
    this.pins.clear(true)
    this.source.clear(true)
    this.source.addFeatures(places)
    this.around = new Set(places.filter((place) => this.holdsOthers(place)))
    this.spacing = spacingOf(places.filter((place) => !this.around.has(place)))
    if (isOther) {
      this.ground.replaceChildren(picture)
      this.showWhole()
    }
  }

  /** Without a list, nothing is known of any place. */
  setOccupied(ids: ReadonlySet<number> | undefined) {
    let changed = this.knowsOccupancy !== !!ids
    this.knowsOccupancy = !!ids
    for (const [id, place] of this.places) {
      const busy = ids?.has(id) ? 1 : 0
      if (place.get('busy') === busy) continue
      place.set('busy', busy, true)
      changed = true
    }
    // One drawing for all of them, and none if all stayed the same.
    if (changed) this.source.changed()
  }

  setMarks(styles: readonly LayerStyle[]) {
    const idsOf = (wanted: LayerStyle['id']) =>
      styles.flatMap(({ id, locations = [] }) => (id === wanted ? locations : []))
    const ids = new Set(styles.map(({ id }) => id))
    const shown = ids.has('availability')
      ? 'occupancy'
      : ids.has('location_icon')
        ? 'places'
        : undefined
    if (shown !== this.shown) this.source.changed()
    this.shown = shown

    const [pointedAt] = idsOf('overlay')
    this.pins.clear(true)
    for (const kind of ['location_current', 'location_selected'] as const) {
      for (const locid of idsOf(kind)) {
        const geometry = this.middleOf(locid)
        // The sign-post says it already.
        if (!geometry || (locid === pointedAt && kind === 'location_current')) continue
        this.pins.addFeature(new Feature({ geometry, kind, locid }))
      }
    }
    // Only then: it also moves the map, which may by now be somewhere else.
    if (pointedAt !== this.pointedAt) {
      this.pointedAt = pointedAt
      this.post.setPosition(pointedAt ? this.middleOf(pointedAt)?.getCoordinates() : undefined)
    }

    const [found = 0] = idsOf('location_current_colleague')
    if (this.found.get('locid') !== found) {
      this.found.set('locid', found)
      // A new element, whose animation starts anew.
      this.ring = document.createElement('div')
      this.ring.className = 'floor-plan-found'
    }
    this.found.setVisible(!!this.middleOf(found))
  }

  setColleagues(markers: readonly ColleagueMarker[]) {
    this.people = new Map(markers.map((marker) => [marker.locationid, marker]))
    this.faces.clear(true)
    this.faces.addFeatures(
      markers.flatMap((person) => {
        const geometry = this.middleOf(person.locationid)
        return geometry ? new Feature({ geometry, person }) : []
      }),
    )
    // A face takes the place of the mark, and lifts the pin.
    this.source.changed()
    this.pins.changed()
  }

  /** Removes what scripts have drawn in any other layer. */
  keepLayers(keys: readonly string[]) {
    for (const [key, layer] of this.scriptLayers) {
      if (keys.includes(key)) continue
      this.map.removeLayer(layer)
      layer.dispose()
      this.scriptLayers.delete(key)
    }
  }

  clearLayer(key: string) {
    this.scriptLayers.get(key)?.getSource()?.clear(true)
  }

  /** Shows a script's features as the script has styled them. */
  addToLayer(key: string, features: readonly Feature[]) {
    for (const feature of features) closeRings(feature)
    this.scriptSource(key, () => markLayer(new VectorSource(), ORDER.reports)).addFeatures([
      ...features,
    ])
  }

  /** Marks the places at which a rule objects, below what else they show. */
  setObjections(key: string, objections: readonly Objection[]) {
    const source = this.scriptSource(key, () =>
      markLayer(new VectorSource(), ORDER.rules, (place, resolution) =>
        this.markers.objection(place.get('outcome'), this.sizesAt(resolution).radius),
      ),
    )
    source.clear(true)
    source.addFeatures(
      objections.flatMap(({ id, outcome }) => {
        const geometry = this.places.get(id)?.getGeometry()
        return geometry ? new Feature({ geometry, outcome }) : []
      }),
    )
  }

  /** After a change of the theme. */
  recolour() {
    this.markers = this.makeMarkers()
    for (const source of [this.source, this.faces, this.pins]) source.changed()
  }

  setInteractions({ isStill = false, ignoresWheel = false }) {
    this.map.getInteractions().forEach((interaction) => {
      const isWheel = interaction instanceof MouseWheelZoom
      interaction.setActive(!isStill && !(isWheel && ignoresWheel))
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

  /** Brings places into view; `maxZoom` is the level beyond which it doesn't go nearer. */
  fit(ids: Iterable<number>, { padding, maxZoom, duration }: Fitting) {
    const extent = createEmpty()
    for (const id of ids) {
      const place = this.places.get(id)
      if (place) extend(extent, extentOf(place))
    }
    if (isEmpty(extent)) return
    const view = this.map.getView()
    view.fit(extent, {
      padding,
      maxZoom: maxZoom ?? view.getZoom(),
      duration: withMotion(duration ?? 500),
      easing: easeOut,
    })
  }

  /** The place nearest to the middle of the map, for those who can't point. */
  pickMiddle(): Pick {
    const [width = 0, height = 0] = this.map.getSize() ?? []
    const center = this.map.getView().getCenter()
    return { locationId: center && this.placeAt(center), x: width / 2, y: height / 2 }
  }

  dispose() {
    this.map.dispose()
  }

  private scriptSource(key: string, make: () => VectorLayer) {
    let layer = this.scriptLayers.get(key)
    if (!layer) {
      layer = make()
      this.scriptLayers.set(key, layer)
      this.map.addLayer(layer)
    }
    return layer.getSource() ?? new VectorSource()
  }

  private makeMarkers() {
    this.ground.classList.toggle('is-dark', isDark())
    return new MapMarkers(readMapColours(), getComputedStyle(document.body).fontFamily)
  }

  private middleOf(id: number) {
    const place = this.places.get(id)
    return place && middleOf(place)
  }

  private sizesAt(resolution: number) {
    return markerSizes(this.spacing / resolution)
  }

  private placeStyle(place: Place, resolution: number) {
    // What holds further places, such as a zone, leaves it to them to say what is free.
    if (!this.shown || this.around.has(place)) return
    const state: PlaceState =
      this.shown === 'places' || !this.knowsOccupancy
        ? 'plain'
        : place.get('busy')
          ? 'taken'
          : 'free'
    const id = Number(place.get('locid'))
    return [
      ...(place.getGeometry() instanceof Polygon ? [this.markers.room(state)] : []),
      ...(this.people.has(id) ? [] : [this.markers.place(state, this.sizesAt(resolution).radius)]),
    ]
  }

  /** How far above the middle of a place its pin stands. */
  private heightOf(id: number, resolution: number) {
    const { radius, face } = this.sizesAt(resolution)
    const person = this.people.get(id)
    if (person) return face / 2 + (person.isYou ? 5 : 2)
    const place = this.places.get(id)
    return place && this.around.has(place) ? 0 : radius + 2
  }

  /** ol lets a layer bring its own element: the browser moves it without painting it again. */
  private placePicture({ viewState: { center, resolution, rotation }, size }: FrameState) {
    const { naturalWidth, naturalHeight, style } = this.picture
    const [width = 0, height = 0] = size
    const [x = 0, y = 0] = center
    const left = x / resolution
    const top = (naturalHeight - y) / resolution
    // A real size instead of a scale keeps an SVG sharp.
    style.width = `${naturalWidth / resolution}px`
    style.height = `${naturalHeight / resolution}px`
    style.transformOrigin = `${left}px ${top}px`
    style.transform = `translate(${width / 2 - left}px, ${height / 2 - top}px) rotate(${rotation}rad)`
    return this.ground
  }

  private placeRing({ coordinateToPixelTransform, viewState: { resolution } }: FrameState) {
    const middle = this.middleOf(this.found.get('locid'))?.getCoordinates() ?? [0, 0]
    const [x, y] = apply([...coordinateToPixelTransform], [...middle])
    const radius = this.sizesAt(resolution).face / 2 + 9
    this.ring.style.translate = `${x}px ${y}px`
    this.ring.style.setProperty('--radius', `${radius}px`)
    return this.ring
  }

  private extent() {
    return [0, 0, this.picture.naturalWidth, this.picture.naturalHeight]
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
        center: getCenter(extent),
        zoom: 0,
      }),
    )
  }

  /** After a turn of the phone; a smaller change keeps what the user looks at. */
  private adaptLevels() {
    const ratio = this.wholeResolution() / (this.map.getView().getMaxResolution() || 1)
    if (ratio >= 1.5 || ratio <= 0.6) this.showWhole()
  }

  private wholeResolution() {
    const [width = 0, height = 0] = this.map.getSize() ?? []
    const { naturalWidth, naturalHeight } = this.picture
    return width && height ? Math.max(naturalWidth / width, naturalHeight / height) : 0
  }

  private animate(target: AnimationOptions) {
    const view = this.map.getView()
    view.cancelAnimations()
    view.animate({ ...target, duration: withMotion(MOVE), easing: easeOut })
  }

  /** Of places of the same size, none holds the other. */
  private holdsOthers(place: Place) {
    const extent = extentOf(place)
    const size = getArea(extent)
    return (
      size > 0 &&
      this.source
        .getFeaturesInExtent(extent)
        .some((other) => areaOf(other) < size && containsExtent(extent, extentOf(other)))
    )
  }

  /** A mark under the pointer, else the smallest outline around it, else what is nearest. */
  private placeAt(coordinate: Coordinate) {
    const resolution = this.map.getView().getResolution() ?? 1
    const { radius } = this.sizesAt(resolution)
    const reach = Math.max(radius, Math.min(FINGER, this.spacing / resolution / 2))
    let shortest = PICK_TOLERANCE
    let nearest: number | undefined
    for (const [id, place] of this.shown ? this.places : []) {
      const geometry = place.getGeometry()
      if (!geometry) continue
      let distance = distanceOf(geometry.getClosestPoint(coordinate), coordinate) / resolution
      if (geometry instanceof Point) distance -= reach
      else if (geometry.intersectsCoordinate(coordinate)) distance = 0
      if (distance > shortest) continue
      shortest = distance
      nearest = id
    }
    return nearest
  }
}

function markLayer(source: VectorSource, zIndex: number, style?: StyleLike) {
  // While a finger drags, ol draws nothing beyond this margin.
  return new VectorLayer({ source, zIndex, style, renderBuffer: 500 })
}

function makePlace(id: number, coords: readonly number[], { naturalHeight }: HTMLImageElement) {
  const corners: Coordinate[] = []
  // ol counts upwards, pictures downwards.
  for (let i = 0; i + 1 < coords.length; i += 2)
    corners.push([coords[i] ?? 0, naturalHeight - (coords[i + 1] ?? 0)])
  const [first = [0, 0]] = corners
  // Closed by hand: ol leaves out an open triangle.
  const geometry = corners.length > 1 ? new Polygon([[...corners, first]]) : new Point(first)
  return new Feature<Point | Polygon>({ geometry, locid: String(id), busy: 0 })
}

/** ol draws nothing of an open triangle, and scripts often leave it open. */
function closeRings(feature: Feature) {
  const geometry = feature.getGeometry()
  if (!(geometry instanceof Polygon)) return
  const rings = geometry.getCoordinates()
  const isOpen = ([first, ...rest]: Coordinate[]) => {
    const last = rest.at(-1)
    return !!first && !!last && distanceOf(first, last) > 0
  }
  if (rings.some(isOpen))
    geometry.setCoordinates(
      rings.map((ring) => (isOpen(ring) ? [...ring, ...ring.slice(0, 1)] : ring)),
    )
}

function extentOf(place: Place) {
  return place.getGeometry()?.getExtent() ?? createEmpty()
}

function areaOf(place: Place) {
  return getArea(extentOf(place))
}

/** The median of a sample: comparing each of 5,000 with each would take a second on a phone. */
function spacingOf(places: readonly Place[]) {
  const middles = places.map((place) => getCenter(extentOf(place)))
  const step = Math.ceil(middles.length / 50)
  const gaps = middles
    .filter((_, index) => index % step === 0)
    .map((from) => Math.min(...middles.map((to) => distanceOf(from, to) || Infinity)))
    .sort((a, b) => a - b)
  return gaps[gaps.length >> 1] ?? Infinity
}

function withMotion(duration: number) {
  return matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : duration
}
