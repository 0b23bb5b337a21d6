/** A person or contact as the server sends it; endpoints differ in which fields they fill. */
export interface UserRecord {
  id?: number | null
  name?: string
  username?: string
  /** May be picked as an attendee. */
  selectable?: boolean
  ispublic?: boolean
  email?: string | null
  emails?: { id?: number; email: string; isprimary?: boolean }[]
  number?: string | null
  numbers?: { id?: number; number: string; isprimary?: boolean }[]
  phone?: string
  phones?: { number: string }[]
  organisationid?: number | null
  /** Its name comes under either spelling. */
  organisation?: { id: number; Name?: string; name?: string } | null
  /** Records from the server; ids for the attendees of a new booking, as scripts expect them. */
  groups?: ({ groupid: number } | number)[]
  teams?: { teamid: number }[]
  cards?: unknown
  loadoptions?: unknown
  locations?: unknown
  /** Ids of the people to whom this person delegates. */
  delegateTo?: number[]
  /** Ids of the people for whom this person is a delegate. */
  delegateFor?: number[]
  allowColleaguesToFindMe?: boolean
  /** The address of the picture. */
  profilepic?: string
  /** The server's id of the picture. */
  profilepicguid?: string
  resourceid?: number | null
}

/** The ids of somebody's user groups. */
export function groupIdsOf(person?: Pick<UserRecord, 'groups'> | null) {
  return person?.groups?.map((group) => (typeof group === 'object' ? group.groupid : group)) ?? []
}

// The fields are declared only in the interface, so that an instance has just those it was given.
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export interface User extends UserRecord {}

/** A person on screen. Wrap one in `reactive` to edit it. */
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export class User {
  constructor(input: UserRecord = {}) {
    Object.assign(this, input)
  }

  /** The named fields, or without names every field that has a value. */
  toRequest(names: (keyof UserRecord)[] = []): UserRecord {
    const wanted = new Set<string>(names)
    return Object.fromEntries(
      Object.entries(this).filter(([name, value]) =>
        wanted.size ? wanted.has(name) : value != null,
      ),
    )
  }

  toSave6Request() {
    return {
      userId: this.id,
      name: this.name,
      username: this.username,
      selectable: this.selectable,
      ispublic: this.ispublic,
      email: this.email,
      emails: this.emails?.map((entry) => entry.email) ?? [],
      phone: this.number,
      phones: this.numbers?.map((entry) => entry.number) ?? [],
      organisationid: this.organisationid,
      groups: groupIdsOf(this),
      cards: this.cards,
      loadoptions: this.loadoptions,
      locations: this.locations,
      delegateTo: this.delegateTo,
      delegateFor: this.delegateFor,
      teams: this.teams?.map((entry) => entry.teamid) ?? [],
    }
  }
}
