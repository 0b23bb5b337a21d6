import Feature from 'ol/Feature.js'
import olMap from 'ol/Map.js'
import { unByKey as UnByKey } from 'ol/Observable.js'
import Overlay from 'ol/Overlay.js'
import View from 'ol/View.js'
import { easeOut as EaseOut } from 'ol/easing.js'
import { boundingExtent, buffer, getCenter } from 'ol/extent.js'
import Point from 'ol/geom/Point.js'
import Polygon from 'ol/geom/Polygon.js'
import MouseWheelZoom from 'ol/interaction/MouseWheelZoom.js'
import Select from 'ol/interaction/Select.js'
import { defaults as DefaultInteractions } from 'ol/interaction/defaults.js'
import LayerGroup from 'ol/layer/Group.js'
import ImageLayer from 'ol/layer/Image.js'
import VectorLayer from 'ol/layer/Vector.js'
import WebGLPointsLayer from 'ol/layer/WebGLPoints.js'
import Projection from 'ol/proj/Projection.js'
import { getVectorContext as GetVectorContext } from 'ol/render.js'
import ImageStatic from 'ol/source/ImageStatic.js'
import VectorSource from 'ol/source/Vector.js'
import CircleStyle from 'ol/style/Circle.js'
import Fill from 'ol/style/Fill.js'
import Icon from 'ol/style/Icon.js'
import Stroke from 'ol/style/Stroke.js'
import Style from 'ol/style/Style.js'
import Text from 'ol/style/Text.js'

/** What administrators' layer scripts know as `ol`. They rely on each of these names. */
export const ol = {
  olMap,
  Projection,
  ImageStatic,
  View,
  VectorSource,
  Feature,
  Point,
  Polygon,
  ImageLayer,
  getCenter,
  boundingExtent,
  buffer,
  WebGLPointsLayer,
  VectorLayer,
  LayerGroup,
  Select,
  DefaultInteractions,
  MouseWheelZoom,
  Fill,
  Stroke,
  Style,
  Icon,
  Text,
  CircleStyle,
  UnByKey,
  EaseOut,
  GetVectorContext,
  Overlay,
}
