// These run in the page, and may use nothing outside of themselves.
import type { FloorPlan } from '@/core/records/places/floorPlan'

/**
 * Where the picture on screen shows the desks of its plan, and whether a mark lies there. Those that
 * are out of sight or covered are left out.
 */
export async function placesOnScreen(plans: FloorPlan[]) {
  const picture = document.querySelector<HTMLImageElement>('.floor-plan-ground img')
  const canvas = document.querySelector<HTMLCanvasElement>('.floor-plan-marks canvas')
  const plan = plans.find(({ fields }) => fields.some(({ value }) => value === picture?.src))
  if (!picture || !canvas || !plan) throw new Error('No plan is shown')
  // From the file: what WebKit says of its size is what is being tested.
  const file = await (await fetch(picture.src)).text()
  const drawing = new DOMParser().parseFromString(file, 'image/svg+xml').documentElement
  const [width = 0, height = 0] = ['width', 'height'].map((side) =>
    Number(drawing.getAttribute(side)),
  )
  const ground = picture.getBoundingClientRect()
  const sheet = canvas.getBoundingClientRect()
  const ratio = canvas.width / sheet.width
  const places = plan.items
    .filter(({ vectors }) => !vectors)
    .map(({ locationid, xcenter, ycenter }) => ({
      id: Number(locationid),
      x: ground.left + (Number(xcenter) / width) * ground.width,
      y: ground.top + (Number(ycenter) / height) * ground.height,
    }))
    .filter(({ x, y }) => document.elementFromPoint(x, y)?.closest('.ol-layers'))
    .map((place) => {
      const [across, down] = [(place.x - sheet.left) * ratio, (place.y - sheet.top) * ratio]
      const [red = 0, green = 0, , alpha = 0] =
        canvas.getContext('2d')?.getImageData(across, down, 1, 1).data ?? []
      return { ...place, isMarked: alpha > 200, isFree: green > 2 * red }
    })
  return { places, width: ground.width }
}

/** The position of an empty lane of the scheduler: a form may stretch what is pulled to a whole day. */
export function emptyLane() {
  const lane = document.querySelector<HTMLElement>('.lane.is-ready:not(:has(.lane-event))')
  if (!lane) throw new Error('No lane is empty')
  return lane.style.getPropertyValue('--index')
}

/** Scrolls to the middle of a lane, and answers the points that lie so many pixels further along it. */
export function alongLane(index: string, ways: number[]) {
  const lane = [...document.querySelectorAll<HTMLElement>('.lane')].find(
    ({ style }) => style.getPropertyValue('--index') === index,
  )
  if (!lane) throw new Error('The lane is out of sight')
  lane.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
  const { left, top, width, height } = lane.getBoundingClientRect()
  return ways.map((way) => ({
    x: left + width / 2 + (width > height ? way : 0),
    y: top + height / 2 + (width > height ? 0 : way),
  }))
}
