/*
 * Turns an attendee record into an object that holds the person as a `User` and answers questions
 * about role and response. The constructor settles nulls and the older response field once, so the
 * getters can read plain fields. They compute on each read, so a changed field takes effect at
 * once. `toJSON` gives back a record that the constructor accepts.
 */
import {
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  type AttendeeLocation,
  type AttendeeResponseType,
  type AttendeeType,
} from '@/core/codes'
import type { LocationRecord } from '../places/location'
import { User, type UserRecord } from './user'

/** The group through which a person came to a reservation. */
export interface AttendeeCollabGroup {
  collabgroupid: number
  collabgrouptype?: number
}

/** An attendee as the server sends it. */
export interface AttendeeRecord {
  userid?: number
  user?: UserRecord | null
  location?: LocationRecord
  /** The reservation's location that the person attends, 0 when none is chosen. */
  locationid?: number
  physicallocation?: AttendeeLocation
  attendeetype?: AttendeeType
  newestresponse?: { response?: AttendeeResponseType } | null
  newestresponsetype?: AttendeeResponseType
  /** The older name of `newestresponsetype`. */
  responsetype?: AttendeeResponseType
  collabgroups?: AttendeeCollabGroup[] | null
  /** Invited by name, not only through a group. */
  directassign?: boolean
  /** Selection flag for pickers. */
  selected?: boolean
}

/** A person invited to a reservation. */
export class Attendee {
  userid?: number
  user?: User
  location?: LocationRecord
  locationid?: number
  physicallocation?: AttendeeLocation
  attendeetype?: AttendeeType
  selected?: boolean
  newestresponse?: { response?: AttendeeResponseType }
  newestresponsetype?: AttendeeResponseType
  collabgroups: AttendeeCollabGroup[]
  directassign?: boolean

  constructor(input: AttendeeRecord = {}) {
    const { user } = input
    this.userid = input.userid ?? undefined
    // A `User` is kept by reference and shared with the caller; a plain record is wrapped in a new
    // one, and null becomes undefined.
    this.user = !user || user instanceof User ? (user ?? undefined) : new User(user)
    this.location = input.location ?? undefined
    this.locationid = input.locationid ?? undefined
    this.physicallocation = input.physicallocation ?? undefined
    this.attendeetype = input.attendeetype ?? undefined
    this.selected = input.selected ?? undefined
    this.newestresponse = input.newestresponse ?? undefined
    // The older field counts just when the newer one is null or missing; a code of 0 is kept,
    // because `??` doesn't skip it.
    this.newestresponsetype = input.newestresponsetype ?? input.responsetype ?? undefined
    // A new array, so adding or removing groups here leaves the input's list alone. The entries
    // themselves are shared.
    this.collabgroups = [...(input.collabgroups ?? [])]
    this.directassign = input.directassign ?? undefined
  }

  get name() {
    return this.user?.name
  }

  get response() {
    return this.newestresponse ?? null
  }

  get responseType() {
    return responseCode(this) ?? null
  }

  get attendeeType() {
    return this.attendeetype ?? null
  }

  get isHost() {
    return this.attendeetype === ATTENDEE_TYPE.HOST
  }

  get hasConfirmed() {
    return responseCode(this) === ATTENDEE_RESPONSE_TYPE.CONFIRMED
  }

  get hasAccepted() {
    // Confirming implies having accepted, so code 5 makes both getters true.
    return this.hasConfirmed || responseCode(this) === ATTENDEE_RESPONSE_TYPE.ACCEPTED
  }

  get hasDeclined() {
    return responseCode(this) === ATTENDEE_RESPONSE_TYPE.DECLINED
  }

  get hasProposedChange() {
    return responseCode(this) === ATTENDEE_RESPONSE_TYPE.PROPOSAL
  }

  get isAttending() {
    // Someone who hasn't answered counts as attending; only a decline changes that.
    return !this.hasDeclined
  }

  get noResponse() {
    return !this.hasAccepted && !this.hasDeclined && !this.hasProposedChange
  }

  /**
   * `JSON.stringify` calls this by itself. The person, the location object and the picker's flag
   * are left out, so a copy made through JSON has no name.
   */
  toJSON(): AttendeeRecord {
    return {
      userid: this.userid,
      locationid: this.locationid,
      physicallocation: this.physicallocation,
      attendeetype: this.attendeetype,
      newestresponse: this.newestresponse,
      newestresponsetype: this.newestresponsetype,
      collabgroups: this.collabgroups,
      directassign: this.directassign,
    }
  }
}

/**
 * The response record wins over the bare code: `{ response: 5 }` with a type of 2 gives 5. A
 * record without a `response` gives undefined, even if the bare code is set.
 */
function responseCode(attendee: Attendee) {
  return attendee.newestresponse ? attendee.newestresponse.response : attendee.newestresponsetype
}
