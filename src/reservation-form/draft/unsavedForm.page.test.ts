import { beforeEach, expect, test } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { ATTENDEE_TYPE } from '@/core/codes'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { Attendee } from '@/core/records/people/attendee'
import { isSame } from '@/core/records/recordCopy'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { serveDemo, show } from '@/core/testing'
import { FormObject } from '@/forms/managed/FormObject'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { forgetOthersDraft } from '@/session/keptDraft'
import { endDemoSession, signInToDemo } from '@/session/sign-in/signInToDemo'
import { keepUnsavedForm, takeUnsavedForm, unsavedDraft } from './unsavedForm'

const reservation = copyReservation(
  new ReservationOccurrence({
    locations: [4],
    utcstartdate: new Date(),
    attendees: [new Attendee({ userid: 1, user: { id: 1, name: 'Mira' } })],
    orders: [{ serviceid: 7, servingtimedate: new Date(), orderitems: [] } as never],
  }),
)
const changes = {
  subject: 'Offsite',
  enddate: new Date(2027, 1, 3, 9),
  attendees: [new Attendee({ userid: 2, attendeetype: ATTENDEE_TYPE.OPTIONAL })],
}

const isOpen = ref(false)
const Form = {
  setup: () => keepUnsavedForm(() => ({ reservation, changes, formId: 3 })),
  render: () => null,
}

async function turn(isOn: boolean) {
  isOpen.value = isOn
  await nextTick()
}

beforeEach(async () => {
  isOpen.value = false
  await serveDemo()
  await show({ render: () => isOpen.value && h(Form) })
  await signInToDemo()
  await turn(true)
})

test('a form comes back whole after a reload, once', async () => {
  window.dispatchEvent(new Event('pagehide'))
  const kept = takeUnsavedForm()
  expect(kept.formId).toBe(3)
  expect(isSame(kept.reservation, reservation)).toBe(true)
  expect(isSame(kept.changes, changes)).toBe(true)
  expect(kept.reservation?.attendees[0]?.name).toBe('Mira')
  expect(kept.changes?.attendees?.[0]).toBeInstanceOf(Attendee)
  expect(takeUnsavedForm()).toEqual({})
})

test('a new form comes back as new, until its booking turns out to be saved', () => {
  const draft = new FormObject(copyReservation(reservation))
  const subject = 'Offsite'
  draft.change({ subject })
  const unsaved = { reservation: { id: '', subject: '' }, changes: { subject } }
  expect(unsavedDraft(reservation, draft)).toMatchObject(unsaved)
  draft.change({ id: '7' })
  draft.checkpoint()
  const saved = { reservation: { id: '7', subject } }
  expect(unsavedDraft(reservation, draft)).toMatchObject(saved)
})

test('an ended session keeps the form for the same person alone', async () => {
  async function endSession(isEndedByServer: boolean) {
    if (isEndedByServer) endDemoSession()
    else useAuthkitStore().authData = {}
    await turn(false)
  }
  await endSession(true)
  await signInToDemo()
  expect(takeUnsavedForm().changes?.subject).toBe('Offsite')

  await turn(true)
  await endSession(true)
  await signInToDemo('scheduler')
  forgetOthersDraft()
  expect(sessionStorage).toHaveLength(0)
  await signInToDemo()
  expect(takeUnsavedForm()).toEqual({})

  await turn(true)
  window.dispatchEvent(new Event('pagehide'))
  await endSession(false)
  expect(sessionStorage).toHaveLength(0)
})
