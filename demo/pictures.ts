/*
 * Answers picture requests with uploaded photos, generated SVG drawings or floor plans, and checks
 * the text of uploaded images. An endpoint finds the organisation, then the record in it, throws
 * notFound when there is nothing to show, and passes the content to svg or photo. Portraits and
 * scenes take their colours from a Random that is built from the record's id. readPicture and
 * photo both rely on photoType, so a picture that readPicture accepted has a known MIME type when
 * photo serves it.
 */
import { notFound, ServerError, type OpenCall, type OpenEndpoints } from './endpoint'
import { escapeHtml } from './pages/htmlPage'
import { planPicture, planPixels } from './places/floorPlans'
import { RESOURCE } from './places/placeFields'
import type { Place } from './places/places'
import { Random } from './random'
import type { Organisations } from './session/signIn'

/** Pictures are shown by `img`, which can't send a login token, so everybody may see them. */
export function pictureEndpoints(organisations: Organisations): OpenEndpoints {
  // There is no signed-in user to tell the organisation, so the 'of' query parameter does; without
  // it, 'demo' is looked up.
  const organisationOf = ({ url }: OpenCall) =>
    organisations.find(url.searchParams.get('of') ?? 'demo')
  return {
    'GET webapi/Image/logo': (call) => svg(logo(organisationOf(call).name)),
    'GET webapi/Image/u/*': ({ rest }) => {
      // The path holds the organisation's token and a guid whose part after the last hyphen is the
      // person's id: 'demo/0-0-12' finds person 12 of 'demo'.
      const [token = '', guid = ''] = rest.split('/')
      const person = organisations.find(token).people.get(Number(guid.split('-').at(-1)))
      if (!person) throw notFound('There is no such picture.')
      return person.picture ? photo(person.picture) : svg(portrait(person.id))
    },
    'GET webapi/Image/a/*': (call) => {
      // A group's picture has the same id as the group.
      const picture = organisationOf(call).groups.get(Number(call.rest))?.picture
      // An unknown group and a group without a picture both end here, because the lookup yields
      // undefined for either.
      if (!picture) throw notFound('This group has no picture.')
      return photo(picture)
    },
    'GET webapi/Image/plans/*': async (call) => {
      const plan = organisationOf(call).plans.get(Number(call.rest))
      if (!plan) throw notFound('There is no such plan.')
      if (plan.picture === 'missing') throw notFound('This plan’s picture was deleted.')
      // The text stops inside an attribute, so the request succeeds but a browser can't parse the
      // image; 'missing' above fails the request itself.
      if (plan.picture === 'broken') return svg('<svg xmlns="http://www.w3.org/2000/svg" width="16')
      return plan.picture === 'png' ? new Response(await planPixels(plan)) : svg(planPicture(plan))
    },
    'GET webapi/Image/places/*': (call) => {
      const place = organisationOf(call).places.get(Number(call.rest))
      if (!place) throw notFound('There is no such place.')
      return svg(scene(place))
    },
  }
}

function svg(content: string) {
  return new Response(content, {
    headers: { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=3600' },
  })
}

const photoTypes = {
  '/9j/': 'image/jpeg',
  iVBOR: 'image/png',
  R0lG: 'image/gif',
  UklG: 'image/webp',
}

/** The MIME type of a base64 image, from its first bytes; undefined for other formats. */
function photoType(picture: string) {
  return Object.entries(photoTypes).find(([start]) => picture.startsWith(start))?.[1]
}

/** Validates an uploaded image: base64 text, with or without a data URL prefix. */
export function readPicture(text: string) {
  // The prefix must go before photoType runs, since that compares the start of the text:
  // 'data:image/png;base64,iVBOR' becomes 'iVBOR'.
  const picture = text.replace(/^data:[^,]*,/, '')
  if (!photoType(picture))
    throw new ServerError('Not every browser can show this picture. Please choose another one.')
  // The limit counts base64 characters, four for every three bytes, so it allows images of about
  // 6,000,000 bytes.
  if (picture.length > 8_000_000)
    throw new ServerError('This picture is too large. Please choose a smaller one.')
  return picture
}

function photo(picture: string) {
  // atob returns a string with one character per byte, so each character code is the byte's value.
  const bytes = Uint8Array.from(atob(picture), (byte) => byte.charCodeAt(0))
  return new Response(bytes, { headers: { 'content-type': photoType(picture) ?? '' } })
}

/**
 * Joins the shapes as they are, so a caller must escape any text in them, as logo does. Later
 * shapes are painted over earlier ones.
 */
function draw(width: number, height: number, shapes: string[]) {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${shapes.join('')}</svg>`
}

/** The text colour is readable on both light and dark headers. */
function logo(name: string) {
  // Reserves 17 pixels per character, and textLength fits the text to that whatever font is used:
  // a name of 4 characters gets 68 pixels in a picture 140 wide.
  const width = 17 * name.length
  return draw(72 + width, 56, [
    '<rect width="56" height="56" rx="12" fill="#0a666b"/>',
    '<path d="M16 18h14M24 28h16M16 38h10" stroke="#fff" stroke-width="5" stroke-linecap="round"/>',
    `<text x="72" y="39" font-family="system-ui, sans-serif" font-size="32" font-weight="600" fill="#3f8a8f" textLength="${width}" lengthAdjust="spacingAndGlyphs">${escapeHtml(name)}</text>`,
  ])
}

const skins = ['#f3cfb3', '#e3b08c', '#c68a61', '#9c6642', '#6f4630', '#4d3024']
const hairs = ['#20191a', '#3b2a22', '#6b4a2f', '#a9743f', '#c9c4bd', '#7a2f1d']
const walls = ['#d9e7e8', '#e6ddf0', '#f4e3cd', '#dbe6d3', '#f0d9d6', '#d6e0ef']
const clothes = ['#0a666b', '#5a4fb0', '#b4552d', '#2f5d43', '#7a2e5d', '#2b4a78']

function portrait(id: number) {
  // The id is the sole input. The picks run in a fixed order (skin, hair, wall, clothes, style),
  // so adding one in between would alter the picks after it.
  const random = new Random(id * 7919)
  random.next()
  const skin = random.pick(skins)
  const hair = random.pick(hairs)
  const styles = [
    `<path d="M29 46c-2-24 9-32 21-32s23 8 21 32c-4-12-10-17-21-17s-17 5-21 17z" fill="${hair}"/>`,
    `<path d="M27 72c-5-40 5-58 23-58s28 18 23 58l-6-6V44H33v22z" fill="${hair}"/>`,
    `<path d="M29 42c0-18 9-27 22-27 12 0 21 8 20 27-8-3-14-7-17-12-6 7-14 11-25 12z" fill="${hair}"/>`,
    `<circle cx="50" cy="17" r="9" fill="${hair}"/><path d="M29 44c-1-20 9-28 21-28s22 8 21 28c-6-10-13-13-21-13s-15 3-21 13z" fill="${hair}"/>`,
  ]
  return draw(100, 100, [
    `<rect width="100" height="100" fill="${random.pick(walls)}"/>`,
    `<path d="M12 104c2-24 18-30 38-30s36 6 38 30z" fill="${random.pick(clothes)}"/>`,
    `<path d="M42 62h16v14c0 10-16 10-16 0z" fill="${skin}"/>`,
    `<ellipse cx="50" cy="45" rx="18" ry="22" fill="${skin}"/>`,
    random.pick(styles),
    '<path d="M42 47v2M58 47v2M44 57q6 5 12 0" fill="none" stroke="#241713" stroke-width="2.5" stroke-linecap="round"/>',
  ])
}

/** A simple SVG illustration of a building, a vehicle or a room. */
function scene({ id, resourcetypes: [kind], category }: Place) {
  const random = new Random(id * 104_729)
  random.next()
  const wall = random.pick(walls)
  const accent = random.pick(clothes)
  const window = '<path d="M80 60h200v150H80zM320 60h200v150H320z" fill="#fff" opacity=".75"/>'
  const floor = '<path d="M0 300h640v100H0z" fill="#000" opacity=".08"/>'
  if (category) {
    // Four rows of windows, 60 pixels apart: they start at 110, 170, 230 and 290, and the last
    // ends at 322, inside the block that ends at 340.
    const floors = [0, 1, 2, 3].map((row) => `M210 ${110 + row * 60}h220v32H210z`).join('')
    return draw(640, 400, [
      `<rect width="640" height="400" fill="${wall}"/>${floor}`,
      `<path d="M180 80h280v260H180z" fill="${accent}"/><path d="${floors}" fill="#fff" opacity=".8"/>`,
    ])
  }
  const furniture =
    kind === RESOURCE.vehicle
      ? `<path d="M130 270l50-70h210l70 66 60 14v50H130z" fill="${accent}"/><path d="M200 214h90v46h-122zM306 214h78l46 46H306z" fill="#fff" opacity=".8"/><circle cx="210" cy="330" r="34"/><circle cx="440" cy="330" r="34"/>`
      : `<path d="M130 250h380l40 40H90z" fill="${accent}"/><path d="M150 290h16v70h-16zM474 290h16v70h-16z" fill="${accent}" opacity=".7"/>${[170, 270, 370].map((x) => `<rect x="${x}" y="200" width="80" height="44" rx="14" fill="#46526a"/>`).join('')}`
  return draw(640, 400, [
    `<rect width="640" height="400" fill="${wall}"/>`,
    window,
    floor,
    furniture,
  ])
}
