/*
 * Checks how a form object tracks edits against a start state: which fields count as changed, what
 * a checkpoint and a reset do, and that Vue effects notice changes. Edits are made both through
 * `change` and in place, to show that the start is kept apart from the live values.
 */
import { expect, test } from 'vitest'
import { watchEffect } from 'vue'
import { FormObject } from './FormObject'

const nine = new Date(2026, 3, 1, 9)
const ten = new Date(2026, 3, 1, 10)

const booking = () =>
  new FormObject<{ startdate: Date; note?: string | null; locations: { id: number }[] }>({
    startdate: new Date(nine),
    note: undefined,
    locations: [{ id: 7 }],
  })

test('tells what differs from the start, also in lists edited in place', () => {
  const form = booking()
  // Null in place of undefined and another Date of the same time both count as no change.
  form.change({ note: null, startdate: new Date(nine) })
  expect(form.isPristine).toBe(true)

  form.locations.push({ id: 8 })
  // This is the same array as before, so the push shows up just by comparing its content with the
  // start.
  form.change({ locations: form.locations, startdate: ten })
  expect(form.changes).toEqual({ startdate: ten, locations: [{ id: 7 }, { id: 8 }] })

  form.change({ startdate: nine, locations: [{ id: 7 }] })
  expect(form.isPristine).toBe(true)
})

test('a checkpoint is the new start, a reset goes back to it with its dates', () => {
  const form = booking()
  form.change({ startdate: ten })
  form.checkpoint()
  expect(form.isPristine).toBe(true)

  form.locations.push({ id: 8 })
  form.change({ startdate: nine })
  // Goes back to ten from the checkpoint, not to nine from the constructor.
  form.reset()
  expect(form.startdate).toEqual(ten)
  expect(form.locations).toEqual([{ id: 7 }])
  // Editing the restored values doesn't change `original`.
  form.locations.push({ id: 9 })
  expect(form.original.locations).toEqual([{ id: 7 }])
})

test('records that come back from a reset can still be read through their class', () => {
  class Attendee {
    responsetype = 1
    get hasAccepted() {
      return this.responsetype === 1
    }
  }
  const form = new FormObject({ attendees: [new Attendee()] })
  form.change({ attendees: [] })
  form.reset()
  // The getter sits on the prototype, so a copy of the bare fields would give undefined here.
  expect(form.attendees[0]?.hasAccepted).toBe(true)
})

test('a field that the record did not have at first is held, but not sent', () => {
  const form = booking()
  form.change({ 'email-1': 'mira@norvale.example' })
  expect(form).toHaveProperty('email-1', 'mira@norvale.example')
  expect(form.isPristine).toBe(true)
  // `note` is among them although it began as undefined: its key was there at the start.
  expect(Object.keys(form.propertiesToSync)).toEqual(['startdate', 'note', 'locations'])
  expect(Object.keys(form)).toEqual(['startdate', 'note', 'locations', 'email-1'])
})

test('views follow its fields and changes', () => {
  const form = booking()
  const seen: unknown[] = []
  // With sync flush the effect runs during `change`, so the check needs no wait.
  watchEffect(() => seen.push([form.note, form.isPristine]), { flush: 'sync' })
  form.change({ note: 'By the window' })
  expect(seen.at(-1)).toEqual(['By the window', false])
})
