import type { UserStatus } from '../codes'
import type { DayStatus, StatusChangeOptions, StatusUpdate } from '../records/people/dayStatus'
import { rowsOf, withLists } from '../records/lists'
import { type HeaderRecord, NoAnswerError, webapi, webapiChange } from '../server/transport'

/** Empty on failure: pages work without the status. */
export async function getUserStatus(
  body: { datefrom: string; dateto: string; includebuildingids?: boolean },
  headers?: HeaderRecord,
): Promise<DayStatus[]> {
  try {
    return readDays(await webapi('webapi/users/getuserstatus', body, headers))
  } catch {
    return []
  }
}

export async function getContactStatus(
  body: { userids: number[]; datefrom: string; dateto: string },
  headers?: HeaderRecord,
): Promise<{ userid: number; status: DayStatus[] }[]> {
  type Contact = { userid: number; status: SentDays }
  try {
    const rows = await webapi<Contact[]>('webapi/users/getcontactstatus', body, headers)
    return rowsOf(rows).map(({ userid, status }) => ({ userid, status: readDays(status) }))
  } catch {
    return []
  }
}

/** Returns the updated days, if the server sends them. */
export async function updateUserStatus(body: StatusUpdate, headers?: HeaderRecord) {
  const path = 'webapi/users/updateuserstatus'
  const days = await webapiChange<SentDays | undefined>(path, body, headers)
  return days ? readDays(days) : undefined
}

type SentDays = (DayStatus | null)[] | null

function readDays(days: SentDays): DayStatus[] {
  return rowsOf(days).map((day) => withLists(day, 'status', 'buildingids'))
}

export async function statuschangeoptions(
  body: { date: string; status: UserStatus },
  headers?: HeaderRecord,
) {
  const path = 'webapi/users/statuschangeoptions'
  const options = await webapi<StatusChangeOptions | undefined>(path, body, headers)
  // An empty response would skip the confirmation, and the user could lose reservations.
  if (!options) throw new NoAnswerError(200)
  return options
}
