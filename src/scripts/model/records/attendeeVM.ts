import { ATTENDEE_TYPE } from '@/core/codes'
import { Attendee, type AttendeeRecord } from '@/core/records/people/attendee'
import { scriptView, type ScriptView } from '../scriptView'
import { writeLater } from '../writeLater'

/** What stands behind each view, for lists that scripts hand back. */
const copies = new WeakMap<object, Attendee>()

/**
 * An attendee as scripts see them. What they write stays in a copy; only `location` also changes the
 * reservation's own record.
 */
export function createAttendeeVM(orig?: Attendee): ScriptView {
  const copy = new Attendee(orig)

  const view = scriptView(
    {
      get: (name: string) => view[name],
      orig,
      /** How the person takes part. */
      location(id?: unknown) {
        const physicallocation = parseInt(String(id), 10)
        if (Number.isNaN(physicallocation)) return copy.physicallocation
        for (const attendee of [copy, orig]) {
          if (attendee) writeLater(attendee, 'physicallocation', physicallocation)
        }
        return physicallocation
      },
      fn: {
        getSelectedHostsFromArray: (list: Attendee[]) =>
          list
            .filter(({ selected, attendeetype }) => selected && attendeetype === ATTENDEE_TYPE.HOST)
            .map(({ userid }) => userid),
      },
    },
    copy,
  )
  copies.set(view, copy)
  return view
}

/** The record for a reservation's list, from a view or whatever else a script made. */
export function toAttendee(entry: AttendeeRecord | Attendee | ScriptView): Attendee {
  if (entry instanceof Attendee) return entry
  return copies.get(entry) ?? new Attendee(entry)
}
