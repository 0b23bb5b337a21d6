import OlMap from 'ol/Map.js'
import View from 'ol/View.js'
import { boundingExtent } from 'ol/extent.js'
import { defaults as defaultInteractions } from 'ol/interaction/defaults.js'
import TileLayer from 'ol/layer/Tile.js'
import VectorLayer from 'ol/layer/Vector.js'
import { fromLonLat, get as getProjection } from 'ol/proj.js'
import VectorSource from 'ol/source/Vector.js'
import XYZ from 'ol/source/XYZ.js'
import Fill from 'ol/style/Fill.js'
import Stroke from 'ol/style/Stroke.js'
import Style from 'ol/style/Style.js'
import { MAP_TILES } from '@/core/buildSettings'
import { readCoasts } from './coasts'
import { isDark, readColours } from '../mapColours'
import type { Site } from './sites'
import { isMirrored } from '@/ui/isMirrored'

type Position = NonNullable<Site['position']>

const projection = getProjection('EPSG:3857')
/** Room for a marker with its name above or below, in pixels, and for half of a long name. */
const MARGIN = 72
const SIDE = 96
/** The maximum zoom of `fit` without street tiles: any closer, bare land gives no orientation. */
const NEAREST_LAND = 5
const NEAREST_STREETS = 15

/** Land and sea, plus streets if the build has a tile URL. Markers are HTML on top. */
export class World {
  private readonly land = new VectorLayer({
    source: new VectorSource({ features: [readCoasts()] }),
  })
  private readonly streets = new TileLayer({ className: 'world-streets', source: streetsSource() })
  private readonly map: OlMap

  /** Children of `markers` styled with `placeOnMap` follow the map as it moves. */
  constructor(
    private readonly element: HTMLElement,
    markers: HTMLElement,
  ) {
    this.map = new OlMap({
      target: element,
      controls: [],
      interactions: defaultInteractions({
        // By default, a focusable map pans and zooms only while it has focus.
        onFocusOnly: false,
        // The markers over it wouldn't turn with it.
        altShiftDragRotate: false,
        pinchRotate: false,
      }),
      layers: [this.land, this.streets],
      view: new View({
        center: [0, 0],
        zoom: 1,
        maxZoom: 17,
        extent: projection?.getExtent(),
        showFullExtent: true,
      }),
    })
    this.map.on('postrender', ({ frameState }) => {
      if (!frameState) return
      const { center, resolution } = frameState.viewState
      markers.style.setProperty('--map-x', String(center[0]))
      markers.style.setProperty('--map-y', String(center[1]))
      markers.style.setProperty('--map-resolution', String(resolution))
    })
    this.recolour()
  }

  /** Brings the positions into view. `covered` is the hidden width at the start edge, in pixels. */
  fit(positions: readonly Position[], covered = 0) {
    if (!positions.length) return
    const points = positions.map(({ lat, lng }) => fromLonLat([lng, lat]))
    const maxZoom = MAP_TILES.address ? NEAREST_STREETS : NEAREST_LAND
    const padding = [MARGIN, SIDE, MARGIN, SIDE]
    padding[isMirrored(this.element) ? 1 : 3] = SIDE + covered
    this.map.updateSize()
    this.map.getView().fit(boundingExtent(points), { padding, maxZoom })
  }

  /** Call when the theme changes. */
  recolour() {
    const { land, coast } = readColours({ land: '--land', coast: '--coast' })
    this.land.setStyle(
      new Style({ fill: new Fill({ color: land }), stroke: new Stroke({ color: coast }) }),
    )
    this.element.classList.toggle('is-dark', isDark())
  }

  dispose() {
    this.map.dispose()
  }
}

/** The `style` that positions a marker. */
export function placeOnMap({ lat, lng }: Position) {
  const [x = 0, y = 0] = fromLonLat([lng, lat])
  return { '--x': x, '--y': y }
}

function streetsSource() {
  const { address, key, attribution } = MAP_TILES
  if (!address) return undefined
  return new XYZ({
    url: address.replace('{key}', encodeURIComponent(key)),
    attributions: attribution,
  })
}
