// What scripts that run in a worker ask the page for. They get this module by
// `const { fns, userprofile, chat } = await require('base_helpers')`. Organisations keep such
// scripts for years: names, the order of arguments and codes stay as they are.

/** Counts the requests of this worker. */
let lastUid = Date.now()

/** Sends a request to the page and waits for the answer that carries the same number. */
function ask(type, fields, answerType = `${type}Response`) {
  const uid = ++lastUid
  return new Promise((resolve) => {
    addEventListener('message', function listen({ data }) {
      if (data?.type !== answerType || data.uid !== uid) return
      removeEventListener('message', listen)
      resolve(data)
    })
    postMessage({ type, ...fields, uid })
  })
}

/** Resolves with the JSON of the answer, and rejects with its text when it is something else. */
async function request(url, data) {
  const { buffer } = await ask('fetch', { url, data }, 'fetch')
  const text = new TextDecoder().decode(buffer)
  try {
    return JSON.parse(text)
  } catch {
    throw text
  }
}

/** Options for `request`. They are always those of a POST. */
function requestOptionDefaults(_method, data) {
  return {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(data),
    credentials: 'same-origin',
  }
}

/** Ends the script with its result. */
function exec(value) {
  postMessage({ type: 'resolve', value })
}

/** Ends the script with a failure. */
function execFail(value) {
  postMessage({ type: 'reject', value: JSON.stringify(value) })
}

function addDay(date, day) {
  const result = new Date(date)
  result.setDate(result.getDate() + day)
  return result
}

/** Weekdays count from 0, Sunday. */
function firstDayOfWeek(date, weekStartDayIndex) {
  return addDay(date, -((new Date(date).getDay() - weekStartDayIndex + 7) % 7))
}

function lastDayOfWeek(date, weekStartDayIndex) {
  return addDay(firstDayOfWeek(date, weekStartDayIndex), 6)
}

export const fns = {
  date: { addDay, firstDayOfWeek, lastDayOfWeek },
  network: { request, requestOptionDefaults },
  runtime: { exec, execFail },
}

export const userprofile = {
  /** What scripts have kept for the person under a key. */
  async getValue(key) {
    const { value } = await ask('getUserProfileValue', { key })
    return value
  },
  async setKey(key, value) {
    await ask('setUserProfileValue', { key, value })
  },
  /** One of the person's preferences. */
  async getFullProfileValue(key) {
    const { value } = await ask('getFullUserProfileValue', { key })
    return value
  },
}

export const DYNAMIC_OPTIONS_WIDGET_TYPES = {
  CHAT_LINK: 'chatLink',
  STATIC_VALUE: 'staticValue',
}

/** Pages that a chat can lead to. */
export const LINKS = {
  AGENDA: 1,
  WEEK_VIEW: 2,
  LIVE_VIEW: 3,
  BOOK: 4,
  RESERVATION_FORM: 5,
  RESERVATION_FORM_EDIT: 6,
  RESERVATION_SUMMARY: 7,
  SETTINGS: 8,
}

/** Why a chat was not opened. */
export const CHAT_REJECTION_CODES = {
  UNKNOWN: 0,
  ROUTE_NOT_SUPPORTED: 1,
  ALREADY_IN_CHAT: 2,
  NO_INSTANCE_ID: 3,
}

export const chat = {
  /** Opens a chat where the person is, and rejects with a `code` when that can't be. */
  async requestLaunchPromise(chatId, instanceId) {
    const { value, error } = await ask('requestLaunchPromise', { chatId, instanceId })
    if (error || !value) throw error ?? { code: CHAT_REJECTION_CODES.UNKNOWN }
    return value
  },
  /** Opens a chat from any page, with the `force` of an earlier refusal. A refusal resolves too. */
  async forceLaunchPromise(chatId, instanceId, force) {
    const { value } = await ask('forceLaunchPromise', { chatId, instanceId, force })
    return value
  },
}
