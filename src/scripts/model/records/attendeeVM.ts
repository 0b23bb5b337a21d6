import { ATTENDEE_TYPE } from '@/core/codes'
import { Attendee, type AttendeeRecord } from '@/core/records/people/attendee'
import { scriptView, type ScriptView } from '../scriptView'
import { writeLater } from '../writeLater'

/** The attendee copy behind each view, to unwrap the views that scripts pass back. */
const copies = new WeakMap<object, Attendee>()

/**
 * An attendee as scripts see them. What they write stays in a copy; only `location` also changes
 * the reservation's own record.
 */
export function createAttendeeVM(orig?: Attendee): ScriptView {
  const copy = new Attendee(orig)

  const view = scriptView(
    {
      get: (name: string) => view[name],
      orig,
      /** Gets or sets `physicallocation`: in person or remote. */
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

/** Converts a view, or a plain object made by a script, to an `Attendee`. */
export function toAttendee(entry: AttendeeRecord | Attendee | ScriptView): Attendee {
  if (entry instanceof Attendee) return entry
  return copies.get(entry) ?? new Attendee(entry)
}
