import type {
  LocationPreferenceNode,
  UserAutobookSettings,
  UserWorkPeriod,
  WorkPreferences,
  WorkPreferencesSave,
} from '../records/automaticBooking'
import {
  addHeaderAuthToken,
  HTTP_HEADERS,
  HTTP_METHODS,
  request,
  type HeaderRecord,
} from '../server/transport'
import { host } from '../host'

const json = { [HTTP_HEADERS.CONTENT_TYPE]: HTTP_HEADERS.APPLICATION_JSON }

/** These calls carry no other headers than the token and, mostly, the type of their body. */
function call<Answer>(
  path: string,
  { body, headers = {}, isChange }: { body?: object; headers?: HeaderRecord; isChange?: boolean },
) {
  return request<Answer>(`webapi/orvanta/${path}`, {
    method: HTTP_METHODS.POST,
    headers: addHeaderAuthToken({ ...headers }),
    body: body && JSON.stringify(body),
    isChange,
  })
}

/** Rejects an empty response, which would look like empty preferences and be saved as such. */
async function read<Answer extends object>(
  path: string,
  options: { body?: object; headers?: HeaderRecord } = {},
) {
  const answer = await call<Answer | null | undefined>(path, options)
  if (typeof answer !== 'object' || !answer) throw new Error(`${path} answered nothing`)
  return answer
}

export function loadSettings() {
  return read<UserAutobookSettings>('loadsettings')
}

export function loadPreferences() {
  return read<WorkPreferences>('loadpreferences', {
    headers: json,
    body: {
      availableinterests: true,
      userinterests: true,
      availablecolleagues: true,
      userworkschedule: true,
      userunavailability: true,
      usercolleagues: true,
      locationpreferences: true,
    },
  })
}

export function savePreferences(body: WorkPreferencesSave) {
  return call<unknown>('savepreferences', { headers: json, body, isChange: true })
}

/** The tree of locations that the user can prefer or ignore. */
export async function loadUserLocationsHierarchy() {
  const tree = await read<LocationPreferenceNode[]>('loaduserlocationshierarchy', {
    headers: json,
    // The server expects the token in the body as well as in the headers.
    body: { headers: { auth_token: host().authkit().token } },
  })
  if (!Array.isArray(tree)) throw new Error('There is no tree of locations')
  return tree
}

/** The user's office days of the week. */
export async function loadUserWorkPeriods() {
  const answer = await read<{ workperiods?: UserWorkPeriod[] | null }>('loaduserworkperiods', {
    body: workPeriodsBody(3, [
      { dayofweek: 1, formworkperiodid: 0, startsat: 0, endsat: 0, type: 1 },
    ]),
  })
  return answer.workperiods ?? []
}

export function saveUserWorkPeriods(daysPerWeek: number, workperiods: UserWorkPeriod[]) {
  const body = workPeriodsBody(daysPerWeek, workperiods)
  return call<unknown>('saveuserworkperiods', { headers: json, body, isChange: true })
}

function workPeriodsBody(orvantadaystobook: number, workperiods: UserWorkPeriod[]) {
  return { orvantadaystobook, orvantabookingrecurrence: 2, workperiods }
}
