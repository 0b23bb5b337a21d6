import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { usePresenceStore } from '@/colleagues/presence/presenceStore'
import { useCollabGroups } from '@/colleagues/groups/useCollabGroups'
import { alreadyBooked, type BookedTime } from '@/free-busy/freeBusyRequests'
import { useFreeBusy } from '@/free-busy/useFreeBusy'
import { ATTENDEE_TYPE, EXCHANGE_AVAILABILITY_STATUS, USER_STATUS } from '@/core/codes'
import type { WallClock } from '@/core/dates/clocks'
import type { Person } from '@/core/endpoints/people'
import type { Attendee, AttendeeRecord } from '@/core/records/people/attendee'
import { getUniqueCollabGroupIdsFromAttendees } from '@/core/records/people/attendeeGroups'
import type { CollabGroup } from '@/core/records/people/collabGroup'
import { useContacts } from '@/people/useContacts'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'
import {
  attendFrom,
  inPerson,
  invite,
  inviteMembers,
  isInvitedWith,
  isOptional,
  isRemote,
  isSameList,
  moveTo,
  personKey,
  remotely,
  remove,
  removeFromGroup,
  type Attendance,
  type AttendeeList,
  type PersonKey,
} from './attendeeList'
import { placeHeading, sectionsByAnswer, sectionsByPlace, type Heading } from './attendeeSections'

export interface AttendeesPickerGiven {
  attendees: AttendeeList
  /** Only the hosts are edited. */
  isManageHosts?: boolean
  /** Attendees' places and types (required, optional) can be edited too. */
  isManageAttendees?: boolean
  /** Hides the hosts, for a form that has a separate hosts field. */
  shouldNotShowHosts?: boolean
  startDate: WallClock
  endDate: WallClock
  /** The zone code of these times; by default the user's. */
  timezone?: string | null
  /** Where the reservation takes place, so that people can be given a place. */
  locations?: readonly number[]
  /** The time for which people's calendars hold the reservation already. */
  booked?: BookedTime
  /** Turns the free/busy check off. */
  isWorkPeriodsEnabled?: boolean
}

/** A group opened to show its members under one heading (a place or a response). */
export interface OpenedGroup {
  group: CollabGroup
  heading: Heading
  /** Opened from the search results, not from the attendee list. */
  isFound?: boolean
}

export type AttendeesPicker = ReturnType<typeof useAttendeesPicker>

/** Milliseconds to wait for a person's work status before adding them without it. */
const PATIENCE = 1000

/** The attendee picker's state. It edits a copy of the list, which the caller reads at the end. */
export function useAttendeesPicker(given: AttendeesPickerGiven) {
  const { t } = useIntlStore()
  const { HOST, REQUIRED, OPTIONAL } = ATTENDEE_TYPE
  const { attendees: initial, isManageHosts, shouldNotShowHosts } = given

  const attendees = shallowRef(initial)
  const showOptionalAttendees = ref(false)
  const groupByLocation = ref(true)
  const isForcedRemote = ref(false)

  const ownType = computed(() => {
    if (isManageHosts) return HOST
    return showOptionalAttendees.value ? OPTIONAL : REQUIRED
  })

  function listed(isOnOptionalTab: boolean) {
    return attendees.value.filter((attendee) => {
      if (isManageHosts) return attendee.isHost
      if (attendee.isHost && shouldNotShowHosts) return false
      return isOptional(attendee) === isOnOptionalTab
    })
  }
  const required = computed(() => listed(false))
  const optional = computed(() => listed(true))
  /** The attendees of the open tab. */
  const current = computed(() => (showOptionalAttendees.value ? optional.value : required.value))

  // ---- details of people, places and groups

  const contacts = useContacts(() => attendees.value.map(({ userid }) => userid))
  const groupOf = useCollabGroups(() =>
    getUniqueCollabGroupIdsFromAttendees({ attendees: [...attendees.value] }),
  )
  const places = useLocationInfoStore()
  const placeIds = computed(() => [
    ...new Set([
      ...(given.locations ?? []),
      ...attendees.value.flatMap(({ locationid }) => locationid || []),
    ]),
  ])
  watch(
    () => placeIds.value.join(),
    () => {
      for (const id of placeIds.value) places.loadById(id).catch(console.error)
    },
    { immediate: true },
  )

  /** Undefined for an unknown place. */
  function placeName(id = 0) {
    return id ? places.getCachedLocation(id)?.name : t('outlookui.attendees.unspecified')
  }

  function attendancePlace(attendee: Attendee) {
    if (isRemote(attendee)) return t('outlookui.attendee-remote')
    return placeName(attendee.locationid) ?? t('outlookui.attendees.unspecified')
  }

  /** Always returns a name, even for an attendee whom the server no longer knows. */
  function personOf({ userid, user }: Pick<AttendeeRecord, 'userid' | 'user'>) {
    const person = contacts.contactOf(userid) ?? user
    const name = person?.name || person?.email || t('common.attendeeVM.type.unknown')
    return { name, profilepic: person?.profilepic }
  }

  const calendarQuestion = () => ({
    userIds: current.value.flatMap(({ userid }) => userid ?? []),
    startDate: given.startDate,
    endDate: given.endDate,
    timezone: given.timezone,
    isEnabled: useFeatureFlagsStore().isExchangeAvailabilityEnabled && !given.isWorkPeriodsEnabled,
    booked: given.booked,
  })
  const exchangeAvailability = useFreeBusy(calendarQuestion)

  /** Busy if any is busy, else available if any is, unless one of them wasn't asked about. */
  function availabilityOf(people: readonly Attendee[]) {
    const { AVAILABLE, BUSY } = EXCHANGE_AVAILABILITY_STATUS
    const known = people.map(({ userid = '' }) => exchangeAvailability.value.users[userid])
    if (known.includes(BUSY)) return BUSY
    const members = alreadyBooked(calendarQuestion())
    const mayBeFree = people.every(({ userid = 0 }) => !members.includes(userid))
    return mayBeFree && known.includes(AVAILABLE) ? AVAILABLE : undefined
  }

  const placeSections = computed(() =>
    sectionsByPlace(current.value, placeName, t('common.remote')),
  )
  const sections = computed(() =>
    groupByLocation.value ? placeSections.value : sectionsByAnswer(current.value, t),
  )

  /** The attendees under a heading who were invited through the group. */
  function membersUnder({ heading, group }: OpenedGroup) {
    const section = [...sections.value, ...placeSections.value].find(
      ({ key }) => key === heading.key,
    )
    return (section?.attendees ?? []).filter((one) => isInvitedWith(one, group.collabgroupid))
  }

  /** The users who are invited neither directly nor through this group. */
  function notInvited(userids: readonly number[], { collabgroupid }: CollabGroup) {
    const invited = new Set(
      attendees.value
        .filter((one) => one.directassign || isInvitedWith(one, collabgroupid))
        .map(({ userid }) => userid),
    )
    return userids.filter((id) => !invited.has(id))
  }

  // ---- multi-select

  const isMultiSelectEnabled = ref(false)
  const selection = ref<PersonKey[]>([])
  /** Set when the selection is a group's row: Remove then takes only that group's invitation. */
  const editedGroup = shallowRef<CollabGroup>()

  function toggle(people: readonly Attendee[]) {
    const keys = people.map(personKey)
    const others = selection.value.filter((key) => !keys.includes(key))
    const areAllChosen = keys.every((key) => selection.value.includes(key))
    selection.value = areAllChosen ? others : [...others, ...keys]
  }

  function isSelected(people: readonly Attendee[]) {
    return people.length > 0 && people.every((one) => selection.value.includes(personKey(one)))
  }

  function endSelection() {
    isMultiSelectEnabled.value = false
    selection.value = []
    editedGroup.value = undefined
  }

  // ---- changes

  /** Whoever becomes an attendee is no longer a host, so the only host can't. */
  function mustStayHost(userid: number) {
    const hosts = attendees.value.filter(({ isHost }) => isHost)
    return !isManageHosts && hosts.length === 1 && hosts[0]?.userid === userid
  }

  function removeSelected() {
    const group = editedGroup.value
    attendees.value = group
      ? removeFromGroup(attendees.value, selection.value, group)
      : remove(attendees.value, selection.value)
    endSelection()
  }

  function moveSelected(toOptional: boolean) {
    if (toOptional === showOptionalAttendees.value) return
    const type = toOptional ? OPTIONAL : REQUIRED
    // People selected on the other tab already have that type, or are hosts.
    const listedHere = new Set(current.value.map(personKey))
    const people = selection.value.filter((key) => listedHere.has(key))
    attendees.value = moveTo(attendees.value, people, type)
    endSelection()
  }

  function placeSelected(attendance: Attendance) {
    attendees.value = attendFrom(attendees.value, selection.value, attendance)
    endSelection()
  }

  /** Adds them in person, unless remote is forced or their work status is out of the office. */
  async function addPerson(person: Person) {
    const type = ownType.value
    const attendance = isForcedRemote.value ? remotely : await usualAttendance(person.id)
    // The other hosts may have become attendees meanwhile.
    if (mustStayHost(person.id)) return
    attendees.value = invite(attendees.value, person, type, attendance)
  }

  async function usualAttendance(userid: number) {
    const presence = usePresenceStore()
    const known = () => presence.summaryOf(userid, given.startDate, given.endDate)
    if (!known())
      await Promise.race([
        presence.read(userid, given.startDate, given.endDate).catch(console.error),
        new Promise((resolve) => setTimeout(resolve, PATIENCE)),
      ])
    const { status = [] } = known() ?? {}
    return status.length && !status.includes(USER_STATUS.IN_OFFICE) ? remotely : inPerson
  }

  /**
   * Members get the heading's place. From a response heading or a search, those who were in the
   * initial list get their earlier place back.
   */
  function addMembers(userids: readonly number[], { group, heading, isFound }: OpenedGroup) {
    const { collabgroupid, grouptype } = group
    const before = initial.filter((one) => isOptional(one) === showOptionalAttendees.value)

    function attendance(userid: number): Attendance {
      const former = before.find((attendee) => attendee.userid === userid)
      if (!former || (groupByLocation.value && !isFound)) return heading.attendance ?? inPerson
      const { physicallocation, locationid } = former
      return { physicallocation, locationid }
    }

    attendees.value = inviteMembers(
      attendees.value,
      userids,
      { collabgroupid, collabgrouptype: grouptype },
      ownType.value,
      { initial: before, attendance },
    )
  }

  return proxyRefs({
    given,
    attendees,
    required,
    optional,
    current,
    sections,
    membersUnder,
    notInvited,
    showOptionalAttendees,
    groupByLocation,
    isForcedRemote,
    ownType,
    /** Whether people's place and type can be edited; otherwise they can only be removed. */
    hasOptions: !!given.isManageHosts || !!given.isManageAttendees,
    hasChanges: computed(() => !isSameList(attendees.value, initial)),

    personOf,
    placeName,
    attendancePlace,
    groupOf,
    exchangeAvailability,
    availabilityOf,

    isMultiSelectEnabled,
    selection,
    editedGroup,
    toggle,
    isSelected,
    endSelection,
    /** Call when the options panel closes. Clears the selection, except in multi-select mode. */
    leaveOptions() {
      if (!isMultiSelectEnabled.value) endSelection()
    },

    mustStayHost,
    addPerson,
    addMembers,
    removePerson: (key: PersonKey) => (attendees.value = remove(attendees.value, [key])),
    removeFromGroup: (people: readonly Attendee[], group: CollabGroup) =>
      (attendees.value = removeFromGroup(attendees.value, people.map(personKey), group)),
    removeSelected,
    moveSelected,
    placeSelected,
    /** A group from the search results, with the heading that its members are added under. */
    asFound: (group: CollabGroup): OpenedGroup => ({
      group,
      heading: isForcedRemote.value
        ? placeHeading(remotely, t('common.remote'))
        : placeHeading(inPerson, t('outlookui.attendees.unspecified')),
      isFound: true,
    }),
  })
}
