import type { ScriptParameter } from '@/core/records/administratorScript'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { startWorker } from './startWorker'

/** Evaluates a layer's parameters, whose values are expressions that administrators wrote. */
export async function layerParameters(
  parameters: readonly ScriptParameter[],
  signal: AbortSignal,
  reservation?: ReservationOccurrence,
): Promise<Record<string, unknown>> {
  if (!parameters.length) return {}
  // Wrapped in an array, so that an empty or comment-only expression yields undefined.
  const posts = parameters.map(({ defaultvalue }) => `postMessage([\n${defaultvalue ?? ''}\n][0])`)
  const text = [scriptObjects(reservation), ...posts].join('\n')
  const values = await startWorker<unknown[]>(text, 'classic', signal, ({ worker, resolve }) => {
    const arrived: unknown[] = []
    worker.addEventListener('message', ({ data }) => {
      if (arrived.push(data) === parameters.length) resolve(arrived)
    })
  })
  return Object.fromEntries(parameters.map(({ id }, index) => [id, values[index]]))
}

/** The source code that defines `reservation` and `vx3` for the expressions. */
function scriptObjects(reservation?: ReservationOccurrence) {
  const { startofday, endofday } = useSettingsStore()
  const userid = JSON.stringify(useAuthkitStore().userid)
  return `
const reservation = ${reservationView(reservation)}
const vx3 = (() => {
  const change = (date, apply) => {
    const changed = new Date(date)
    apply(changed)
    return changed
  }
  const todayAt = (time) => {
    const [hours = 0, minutes = 0, seconds = 0] = time.split(':').map(Number)
    return change(Date.now(), (date) => date.setHours(hours, minutes, seconds))
  }
  const addDays = (date, days) => change(date, (day) => day.setDate(day.getDate() + days))
  const startOfMonth = (date) => change(date, (day) => day.setDate(1))
  return {
    settingsService: {
      startOfDay: () => todayAt(${JSON.stringify(startofday)}),
      endOfDay: () => todayAt(${JSON.stringify(endofday)}),
      time: () => change(Date.now(), (date) => date.setSeconds(0, 0)),
    },
    dateFunctions: {
      addDays,
      addMinutes: (date, minutes) => new Date(new Date(date).getTime() + minutes * 60000),
      date: (date) => change(date, (day) => day.setHours(0, 0, 0, 0)),
      now: () => new Date(),
      startOfMonth,
      endOfMonth: (date) => addDays(change(startOfMonth(date), (day) => day.setMonth(day.getMonth() + 1)), -1),
    },
    loginService: { userid: ${userid}, get: () => ${userid} },
  }
})()`
}

function reservationView(reservation?: ReservationOccurrence) {
  if (!reservation) return '{}'
  const { startdate, enddate, locations } = reservation
  const ids = JSON.stringify(locations)
  return `{
  startDate: () => new Date(${startdate.getTime()}),
  endDate: () => new Date(${enddate.getTime()}),
  locationIds: () => ${ids},
  locations: () => ${ids}.map((id) => ({ id })),
}`
}
