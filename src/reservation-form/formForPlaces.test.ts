import { expect, test } from 'vitest'
import type { BookingFormDefinition } from '@/core/records/bookingForm'
import { formForPlaces, formWithoutPlaces } from './formForPlaces'
import { visibleFields } from './visibleFields'

const halfDays = [{ id: 1, name: 'Morning', startsat: 480, endsat: 780, preselect: true }]

function form(id: number, fields: string[], more: object = {}) {
  return {
    id,
    name: `Form ${id}`,
    fields: fields.map((text, index) => {
      const [code = '', hidden] = text.split('!')
      return { fguid: code, code, visible: hidden === undefined, displayorder: index + 1 }
    }),
    groups: [id],
    resourcetypes: [id],
    workperiods: halfDays,
    enableworkperiods: true,
    ...more,
  } as BookingFormDefinition
}

const desks = form(1, ['time', 'subject!', 'notes'])
const rooms = form(2, ['subject', 'time', 'notes!', 'hosts', 'services'])
const cars = form(3, ['time'], { enableworkperiods: false })
const formsByResourceType = { 1: [desks], 2: [rooms], 3: [cars] }
const places = (...types: number[]) => types.map((type) => ({ resourcetypes: [type] }))
const derive = (types: number[], activeForm?: BookingFormDefinition) =>
  formForPlaces(places(...types), { formsByResourceType, activeForm, name: 'Both' })

test('places of one form have that form, and the one they were found by goes first', () => {
  expect(derive([1, 1])).toBe(desks)
  expect(derive([1, 2], rooms)).toBe(rooms)
  expect(derive([9], cars)).toBe(cars)
  expect(derive([9])).toBeUndefined()
  expect(derive([], cars)).toBeUndefined()
})

test('forms are put together without losing a question of the longer one', () => {
  const both = derive([1, 2], cars)
  expect(both).toMatchObject({ id: -1, name: 'Both', combined_ids: [1, 2], groups: [1, 2] })
  expect(both?.fields.map(({ code, visible }) => [code, visible])).toEqual([
    ['time', true],
    ['subject', true],
    ['notes', true],
    ['hosts', true],
    ['services', true],
  ])
  expect(both).toMatchObject({ enableworkperiods: true, workperiods: halfDays })
  expect(derive([1, 3])).toMatchObject({ enableworkperiods: false, workperiods: [] })
})

const field = { id: 7, fieldname: 'plate', code: 'plate', datatype: 4, enabled: true } as const

test.for([
  { limits: {}, isAsked: true },
  { limits: { forms: [5] }, isAsked: false },
  { limits: { forms: [5], showWhenNoForm: true }, isAsked: true },
  { limits: { groups: [1] }, isAsked: false },
  { limits: { groups: [8] }, isAsked: true },
  { limits: { categories: [1] }, isAsked: true },
  { limits: { categories: [2] }, isAsked: false },
  // A category that services are for opens the field, whichever the field names.
  { limits: { categories: [2] }, serviceCategories: [1], isAsked: true },
  { limits: { locations: [10] }, isAsked: true },
  { limits: { services: [10] }, isAsked: false },
])('a field limited to $limits is asked: $isAsked', ({ limits, serviceCategories, isAsked }) => {
  const definitions = [{ ...field, ...limits }]
  const fields = visibleFields({
    form: formWithoutPlaces('None', definitions),
    definitions,
    reservation: { locations: [10], categories: [1], services: [] },
    groups: [8],
    hasServices: false,
    serviceCategories: serviceCategories ?? [],
  })
  expect(fields.some(({ code }) => code === 'plate')).toBe(isAsked)
  expect(fields.some(({ code }) => code === 'services')).toBe(false)
})
