import type { UserStatus } from '../codes'
import type { DayStatus, StatusChangeOptions, StatusUpdate } from '../records/people/dayStatus'
import { type HeaderRecord, webapi, webapiChange } from '../server/transport'

/** No days when the read fails: a page can do without. */
export function getUserStatus(
  body: { datefrom: string; dateto: string; includebuildingids?: boolean },
  headers?: HeaderRecord,
) {
  return webapi<DayStatus[]>('webapi/users/getuserstatus', body, headers).catch(
    (): DayStatus[] => [],
  )
}

export function getContactStatus(
  body: { userids: number[]; datefrom: string; dateto: string },
  headers?: HeaderRecord,
) {
  type Contact = { userid: number; status: DayStatus[] }
  return webapi<Contact[]>('webapi/users/getcontactstatus', body, headers).catch(
    (): Contact[] => [],
  )
}

export function updateUserStatus(body: StatusUpdate, headers?: HeaderRecord) {
  return webapiChange<DayStatus[] | undefined>('webapi/users/updateuserstatus', body, headers)
}

export function statuschangeoptions(
  body: { date: string; status: UserStatus },
  headers?: HeaderRecord,
) {
  return webapi<StatusChangeOptions>('webapi/users/statuschangeoptions', body, headers)
}
