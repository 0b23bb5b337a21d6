import Feature from 'ol/Feature.js'
import type { Coordinate } from 'ol/coordinate.js'
import TopoJSON from 'ol/format/TopoJSON.js'
import MultiPolygon from 'ol/geom/MultiPolygon.js'
import land from 'world-atlas/land-110m.json'

/** The outlines of all land, for a flat map. */
export function readCoasts() {
  // Cloned, because the TopoJSON reader mutates its input.
  const features = new TopoJSON().readFeatures(structuredClone(land))
  const polygons = features.flatMap((feature) => {
    const geometry = feature.getGeometry()
    return geometry instanceof MultiPolygon ? geometry.getCoordinates() : []
  })
  const geometry = new MultiPolygon(
    polygons.map((rings) => rings.map(flatten)).flatMap(onBothSides),
  )
  return new Feature(geometry.transform('EPSG:4326', 'EPSG:3857'))
}

/** Unwraps rings that cross the 180th meridian, which would otherwise run back across the map. */
function flatten(ring: Coordinate[]): Coordinate[] {
  let shift = 0
  let before = ring[0]?.[0] ?? 0
  const flat = ring.map(([lng = 0, lat = 0]) => {
    if (Math.abs(lng - before) > 180) shift += lng > before ? -360 : 360
    before = lng
    return [lng + shift, lat]
  })
  // Antarctica goes once round the globe.
  if (shift) flat.push([before + shift, -90], [ring[0]?.[0] ?? 0, -90])
  return flat
}

/** Repeats a polygon that crosses one edge of the map at the opposite edge. */
function onBothSides(rings: Coordinate[][]) {
  const edge = rings.flat().find(([lng = 0]) => Math.abs(lng) > 180)
  if (!edge) return [rings]
  const turn = (edge[0] ?? 0) > 0 ? -360 : 360
  return [rings, rings.map((ring) => ring.map(([lng = 0, lat = 0]) => [lng + turn, lat]))]
}
