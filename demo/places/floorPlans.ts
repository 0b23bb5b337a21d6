import { escapeHtml } from '../pages/htmlPage'
import { drawPng } from './png'

/** The drawing of a floor or a building, with the outline or the middle of each place on it. */
export interface FloorPlan {
  id: number
  width: number
  height: number
  items: PlanItem[]
  /** How the image is served: SVG by default, or as a PNG, a truncated file or a 404. */
  picture?: 'png' | 'broken' | 'missing'
}

export interface PlanItem {
  locationid: number
  name: string
  kind: 'room' | 'desk' | 'floor' | 'zone'
  box: Box
}

export interface Box {
  x: number
  y: number
  width: number
  height: number
}

const width = 1600
const height = 900
const wall = 40
const corridor = 90

interface FloorParts {
  rooms: { id: number; name: string; seats: number }[]
  zones: { id: number; name: string; desks: { id: number; name: string }[] }[]
}

/** Rooms along the upper wall, the bigger the wider, and the zones with their desks below. */
export function drawFloor(id: number, { rooms, zones }: FloorParts): FloorPlan {
  const inner = width - 2 * wall
  const roomHeight = zones.length ? 260 : height - 2 * wall
  const shares = rooms.map((room) => Math.sqrt(room.seats) + 4)
  const whole = shares.reduce((sum, share) => sum + share, 0)
  const items: PlanItem[] = []
  let x = wall
  rooms.forEach((room, index) => {
    const share = Math.round((inner * (shares[index] ?? 0)) / whole)
    const box = { x, y: wall, width: share, height: roomHeight }
    items.push({ locationid: room.id, name: room.name, kind: 'room', box })
    x += share
  })

  const top = rooms.length ? wall + roomHeight + corridor : wall
  const zoneWidth = Math.floor((inner - (zones.length - 1) * 30) / (zones.length || 1))
  zones.forEach(({ id, name, desks }, index) => {
    const left = wall + index * (zoneWidth + 30)
    const box = { x: left, y: top, width: zoneWidth, height: height - wall - top }
    items.push({ locationid: id, name, kind: 'zone', box }, ...placeDesks(desks, box))
  })
  return { id, width, height, items }
}

/** Desks stand in pairs, back to back, with room to walk between the pairs. */
function placeDesks(desks: { id: number; name: string }[], area: Box): PlanItem[] {
  const columns = Math.max(1, Math.ceil(desks.length / 4))
  const stepX = area.width / columns
  const size = { width: Math.min(96, stepX - 12), height: 56 }
  return desks.map(({ id, name }, index) => {
    const row = Math.floor(index / columns)
    const middle = area.x + ((index % columns) + 0.5) * stepX
    const y = area.y + 76 + row * 64 + Math.floor(row / 2) * 80
    const box = { ...size, x: Math.round(middle - size.width / 2), y }
    return { locationid: id, name, kind: 'desk', box }
  })
}

/** A building seen from the street, one band for each floor. */
export function drawBuilding(id: number, floors: { id: number; name: string }[]): FloorPlan {
  const bandHeight = Math.min(200, Math.floor((height - 200) / floors.length))
  const items = floors.map((floor, index): PlanItem => {
    const y = height - 100 - (index + 1) * bandHeight
    const box = { x: 350, y, width: 900, height: bandHeight - 12 }
    return { locationid: floor.id, name: floor.name, kind: 'floor', box }
  })
  return { id, width, height, items }
}

/** A desk is a point, everything else an outline, in the picture's pixels. */
export function planPosition({ locationid, kind, box }: PlanItem) {
  const { x, y, width, height } = box
  if (kind === 'desk') return { locationid, xcenter: x + width / 2, ycenter: y + height / 2 }
  const corners = [x, y, x + width, y, x + width, y + height, x, y + height]
  return { locationid, vectors: corners.join() }
}

/** The plan as SVG, in colours that suit both light and dark pages. */
export function planPicture({ items }: FloorPlan) {
  const shapes = [
    `<rect x="${wall - 12}" y="${wall - 12}" width="${width - 2 * wall + 24}" height="${height - 2 * wall + 24}" rx="10" fill="#f8fafb" stroke="#7d8896" stroke-width="12"/>`,
    ...items.map(({ kind, name, box }) => {
      if (kind === 'desk') return desk(box)
      if (kind === 'zone')
        return `<rect ${attributes(box)} rx="14" fill="#e9eff2"/>${label(name, box.x + 24, box.y + 44, 24)}`
      const windows = kind === 'floor' ? windowRow(box) : ''
      return `<rect ${attributes(box)} fill="#fff" stroke="#9aa5b1" stroke-width="6"/>${windows}${label(name, box.x + 22, box.y + 42, 24)}`
    }),
  ]
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="system-ui, sans-serif">${shapes.join('')}</svg>`
}

/** The plan as a PNG without labels, like a scanned or exported drawing. */
export function planPixels({ width, height, items }: FloorPlan) {
  const colours = { room: '#9aa5b1', floor: '#9aa5b1', desk: '#9aa5b1', zone: '#e9eff2' }
  const inside = { x: wall, y: wall, width: width - 2 * wall, height: height - 2 * wall }
  return drawPng(width, height, [
    { ...grown(inside, 18), colour: '#7d8896' },
    { ...grown(inside, 6), colour: '#f8fafb' },
    ...items.flatMap(({ kind, box }) => [
      { ...box, colour: colours[kind] },
      ...(kind === 'zone' ? [] : [{ ...grown(box, kind === 'desk' ? -3 : -6), colour: '#ffffff' }]),
    ]),
  ])
}

function grown({ x, y, width, height }: Box, by: number): Box {
  return { x: x - by, y: y - by, width: width + 2 * by, height: height + 2 * by }
}

function attributes({ x, y, width, height }: Box) {
  return `x="${x}" y="${y}" width="${width}" height="${height}"`
}

function desk(box: Box) {
  const middle = box.x + box.width / 2
  return `<rect ${attributes(box)} rx="6" fill="#fff" stroke="#9aa5b1" stroke-width="3"/><path d="M${middle - 14} ${box.y + 10}h28" stroke="#9aa5b1" stroke-width="5" stroke-linecap="round"/>`
}

function windowRow({ x, y, width, height }: Box) {
  const count = 8
  const step = (width - 260) / count
  return Array.from({ length: count }, (_, index) => {
    const left = x + 240 + index * step
    return `<rect x="${left}" y="${y + height * 0.25}" width="${step - 18}" height="${height * 0.5}" rx="4" fill="#dbe7ea"/>`
  }).join('')
}

function label(text: string, x: number, y: number, size: number) {
  return `<text x="${x}" y="${y}" font-size="${size}" fill="#465264">${escapeHtml(text)}</text>`
}
