// Checks people in who arrive at a place that they have reserved. The phone's background runner
// loads this file anew for each event, outside the web view and also while the application is
// closed. So it imports nothing, and keeps what it must remember in the runner's own store. Every
// handler has to end its event, or the phone may stop the runner for good.

/** Where debug lines are sent to, besides the phone's own log. Nowhere without an address. */
const DEBUG_LOG_ADDRESS = ''

/** Metres, where the organisation sets none. */
const USUAL_RADIUS = 500
const MAX_LOG_LINES = 40
const NOTICE = 100

addEventListener('useToken', (resolve, reject, { strings, ...session }) => {
  finish(resolve, reject, () => {
    for (const key of ['token', 'aud', 'hostdomain', 'checkinradius']) {
      store(key, session[key])
    }
    store('strings', JSON.stringify(strings))
  })
})

addEventListener('setData', (resolve, reject, { strings, debug }) => {
  finish(resolve, reject, () => {
    try {
      if (strings) store('strings', JSON.stringify(strings))
      if (debug !== undefined) store('debug', debug ? 'true' : undefined)
      debugLog('Debug flag', String(debug), 50)
    } catch (error) {
      debugLog('Debug setData', messageOf(error), 50)
      throw error
    }
  })
})

// Whose phone it is stays, and so does the log.
addEventListener('clear', (resolve, reject) => {
  finish(resolve, reject, () => {
    for (const key of ['token', 'hostdomain', 'checkinradius', 'strings', 'debug']) store(key)
  })
})

addEventListener('getLogs', (resolve, reject) => {
  finish(resolve, reject, () => ({ logs: stored('debugLogs') || '[]' }))
})

// The two systems' ways of telling about a push.
addEventListener('autocheckin', checkInOnArrival)
addEventListener('remoteNotification', checkInOnArrival)

async function finish(resolve, reject, run) {
  try {
    resolve(await run())
  } catch (error) {
    reject(messageOf(error))
  }
}

function checkInOnArrival(resolve, reject, push) {
  finish(resolve, reject, async () => {
    try {
      await autoCheckin(push)
    } catch (error) {
      debugLog('Error', messageOf(error), 300)
      throw error
    }
  })
}

async function autoCheckin({ position, mayLocate = true, ...push }) {
  const strings = JSON.parse(stored('strings') || 'null')
  // Nobody uses automatic check-in on this phone.
  if (!strings) return
  const data = JSON.stringify(push)
  debugLog(strings.title, `data: ${data}`, 200)

  const aud = stored('aud')
  if (!aud || push.aud !== aud) {
    debugLog('aud', `${aud}${data}`, 510)
    return
  }

  let coords
  try {
    if (!mayLocate) throw new Error('The phone gives no position to an application that is closed')
    // The phone's shell knows a fresh one. The runner's own may be from hours ago.
    coords = position === undefined ? CapacitorGeolocation.getCurrentPosition() : position
  } catch (error) {
    console.warn(messageOf(error))
    notificationLog(strings.title, strings.permission, NOTICE)
  }
  debugLog('coords', JSON.stringify(coords), 201, true)
  if (!coords) return

  const radius = Number.parseInt(stored('checkinradius'), 10) || USUAL_RADIUS
  debugLog('checkinradius', String(radius), 202)

  const reservation = {
    reservationId: push.reservationid,
    occurrenceDate: convertDateToASPNET(push.occurrencedate),
  }
  const answer = await request('Services/ReservationsWS.svc/GetOccurrence', reservation)
  debugLog('reservation_request', `${answer.ok};${answer.status}`, 203)
  const { id, occurrence } = await answer.json()
  debugLog('reservation', `${id}${(occurrence && occurrence.occurrenceDate) || ''}`, 204)

  const places = occurrence.locations.map(({ location }) => location)
  for (const { name, coords: place } of places) {
    if (!place || !Number.isFinite(place.lat) || !Number.isFinite(place.lng)) continue
    const distance = calculateDistanceWorldCoords(
      place.lat,
      place.lng,
      coords.latitude,
      coords.longitude,
    )
    debugLog(`distance loc:${name}`, `${distance};${radius}`, 205)
    if (distance >= radius) continue
    Object.assign(reservation, { moveStart: false, autocheckin: true })
    const { ok } = await request('Services/ReservationsWS.svc/CheckIn2', reservation)
    if (!ok) continue
    const names = places.map((each) => each.name).join(', ')
    notificationLog(strings.title, `(${push.reservationid}) - ${names}`, NOTICE)
    return
  }
}

function request(path, body) {
  const token = stored('token')
  body.token = token
  return fetch(`${stored('hostdomain')}/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(token && { auth_token: token }) },
    body: JSON.stringify(body),
  })
}

/** Metres along the earth's surface. */
function calculateDistanceWorldCoords(lat, lng, otherLat, otherLng) {
  const radians = (degrees) => (degrees * Math.PI) / 180
  const north = Math.sin(radians(otherLat - lat) / 2) ** 2
  const east = Math.sin(radians(otherLng - lng) / 2) ** 2
  const part = north + Math.cos(radians(lat)) * Math.cos(radians(otherLat)) * east
  return 2 * 6_371_000 * Math.asin(Math.min(1, Math.sqrt(part)))
}

function stored(key) {
  const entry = CapacitorKV.get(key)
  return entry ? entry.value : undefined
}

/** Without a value, the key goes. */
function store(key, value) {
  if (value === undefined || value === null) CapacitorKV.remove(key)
  else CapacitorKV.set(key, String(value))
}

/** A phone that shows no notices still checks people in. */
function notificationLog(title, body, id) {
  try {
    CapacitorNotifications.schedule([{ id, title, body, scheduleAt: notificationSchedule() }])
  } catch (error) {
    console.warn(messageOf(error))
  }
}

function notificationSchedule() {
  const time = new Date()
  time.setSeconds(time.getSeconds() + 5)
  // Android's runner writes the time as UTC and reads it as the phone's own clock: west of London
  // the notice would come hours late.
  time.toJSON = () => new Date(time.getTime() - offsetOf(time)).toISOString()
  return time
}

function debugLog(title, body, id, isLocalOnly = false) {
  if (stored('debug') !== 'true') return
  const time = timeText(new Date())
  try {
    const lines = [[time, id, title, body].join(';'), ...JSON.parse(stored('debugLogs') || '[]')]
    store('debugLogs', JSON.stringify(lines.slice(0, MAX_LOG_LINES).filter(Boolean)))
  } catch (error) {
    console.error(`debugLogserror:${messageOf(error)}`)
    notificationLog('Debug store: ', messageOf(error), id + 1000)
  }
  notificationLog(`Debug: ${title}`, `${time};${body}`, id)
  if (isLocalOnly || !DEBUG_LOG_ADDRESS) return
  fetch(DEBUG_LOG_ADDRESS, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ id, title, body, aud: stored('aud'), time }),
  }).catch(() => {})
}

/** By the phone's clock: "2025/3/7-09:05". */
function timeText(time) {
  const day = [time.getFullYear(), time.getMonth() + 1, time.getDate()].join('/')
  return `${day}-${padZero(time.getHours())}:${padZero(time.getMinutes())}`
}

function padZero(number) {
  return String(number).padStart(2, '0')
}

/** A date as the server's older calls want it: what the phone's clock shows, as if it were UTC. */
function convertDateToASPNET(date) {
  if (String(date).startsWith('/Date(')) return date
  if (!date || isDateTimeMinValue(date)) return '/Date(0)/'
  const time = new Date(date)
  return `/Date(${time.getTime() - offsetOf(time)})/`
}

/** The first weeks of 1970 are what an empty date turns into on its way. */
function isDateTimeMinValue(date) {
  const isDate = date instanceof Date || typeof date === 'string'
  return !(isDate && new Date(date) > new Date(1970, 1, 3))
}

function offsetOf(time) {
  return time.getTimezoneOffset() * 60_000
}

function messageOf(error) {
  return (error && error.message) || String(error)
}
