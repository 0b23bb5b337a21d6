import { defineStore } from 'pinia'
import { ATTENDEE_LOCATION, ATTENDEE_SPECIFIED_LOCATION } from '@/core/codes'
import type { Attendee, AttendeeRecord } from '@/core/records/attendee'
import type { LocationHierarchy, LocationRecord } from '@/core/records/location'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { User, type UserRecord } from '@/core/records/user'
import { hierarchyOf, indexLocations, parentOf } from './locationHierarchy'

type Id = number | string
type WithAttendees = Pick<ReservationOccurrence, 'attendees'>
type WithHierarchy = Pick<ReservationOccurrence, 'locationHierarchy'>

/** Ids are texts, mostly of digits: 9 stands before 10. */
const byNumber = new Intl.Collator(undefined, { numeric: true })

/** What pages ask of a reservation's attendees and of the places above its locations. */
export const useUtilsStore = defineStore('utils', () => {
  /** An attendee joined with the person, from whom an `Attendee` can be made. */
  function parseAttendee(
    attendee: AttendeeRecord,
    users: readonly UserRecord[],
  ): AttendeeRecord & UserRecord {
    const person = attendee.user ?? users.find(({ id }) => isEqual(id, attendee.userid))
    const newestresponsetype = attendee.responsetype ?? attendee.newestresponsetype
    if (!person) {
      const user = new User({
        name: '',
        profilepic: '',
        email: null,
        emails: [],
        number: null,
        numbers: [],
        id: null,
        organisationid: null,
      })
      return { ...attendee, newestresponsetype, user }
    }
    const { name, email, emails, number, id, organisationid, profilepic } = person
    const user = new User({
      name,
      email,
      emails,
      numbers: person.phones ?? person.numbers,
      number,
      id,
      organisationid,
      profilepic,
    })
    return { ...attendee, ...person, newestresponsetype, user }
  }

  /** Sorts the list itself: by start, then end, then id. */
  function sortReservations<T extends Pick<ReservationOccurrence, 'id' | 'startdate' | 'enddate'>>(
    reservations: T[],
  ): T[] {
    return reservations.sort(
      (a, b) =>
        a.startdate.getTime() - b.startdate.getTime() ||
        a.enddate.getTime() - b.enddate.getTime() ||
        byNumber.compare(a.id, b.id),
    )
  }

  function isTargetUserInAttendees(attendees: readonly Attendee[], userId?: Id): boolean {
    return attendees.some(({ userid }) => isEqual(userid, userId))
  }

  function selectAttendeeById(
    attendees: readonly Attendee[] | undefined,
    userId?: Id,
  ): Partial<Attendee> {
    return attendees?.find(({ userid }) => isEqual(userid, userId)) ?? {}
  }

  function getLocationHierarchies(
    entries: readonly { locationid?: Id }[],
    locations: readonly LocationRecord[],
  ): LocationHierarchy[] {
    const index = indexLocations(locations)
    return entries.map(({ locationid }) => hierarchyOf(locationid, index))
  }

  function getLocationHierarchy(
    entry: { locationid?: Id },
    locations: readonly LocationRecord[],
  ): LocationHierarchy {
    return hierarchyOf(entry.locationid, indexLocations(locations))
  }

  function getParentLocationPopulated(
    pids: readonly number[],
    locations: readonly LocationRecord[],
  ): LocationRecord | undefined {
    return parentOf(pids, indexLocations(locations))
  }

  /** Whether the user has chosen one of the reservation's locations. */
  function isAttendingSpeceficLocation({ attendees }: WithAttendees, user: { id?: Id }): boolean {
    const { locationid } = selectAttendeeById(attendees, user.id)
    return (locationid ?? 0) !== ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED
  }

  function isAttendeeRemote({ attendees }: WithAttendees, user: { id?: Id }): boolean {
    return selectAttendeeById(attendees, user.id).physicallocation === ATTENDEE_LOCATION.REMOTE
  }

  function isFirstReservation(a: { id: Id }, b: { id: Id }): boolean {
    return isEqual(a.id, b.id)
  }

  function isWithInBuilding({ locationHierarchy }: WithHierarchy): boolean {
    return Boolean(locationHierarchy?.building)
  }

  function isWithInFloor(reservation: WithHierarchy): boolean {
    return isWithInBuilding(reservation) && Boolean(reservation.locationHierarchy?.floor)
  }

  function isWithInZone(reservation: WithHierarchy): boolean {
    return isWithInFloor(reservation) && Boolean(reservation.locationHierarchy?.zone)
  }

  /** Compares as texts, since ids come as numbers and as their digits. */
  function isEqual(a: unknown, b: unknown): boolean {
    return String(a ?? null) === String(b ?? null)
  }

  return {
    parseAttendee,
    sortReservations,
    isTargetUserInAttendees,
    selectAttendeeById,
    getLocationHierarchies,
    getLocationHierarchy,
    getParentLocationPopulated,
    isAttendingSpeceficLocation,
    isAttendeeRemote,
    isFirstReservation,
    isWithInBuilding,
    isWithInFloor,
    isWithInZone,
    isEqual,
  }
})
