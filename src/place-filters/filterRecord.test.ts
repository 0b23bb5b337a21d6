/*
 * Checks which filter fields a form shows, which values they start with and which values are
 * passed on for a form. The fields differ in form, group and code, so that each rule decides at
 * least one of them.
 */
import { expect, test } from 'vitest'
import { FIELD_DATATYPES, type FieldDatatype } from '@/core/codes'
import type { LocationFilterField } from '@/core/records/places/locationSearch'
import { filterRecord, valuesOfForm, visibleFields } from './filterRecord'

const { LOCATION_DRILLDOWN, RESOURCE_TYPE, CHECKBOX, DATE, TEXT } = FIELD_DATATYPES
const field = (
  fieldname: string,
  datatype: FieldDatatype,
  more: Partial<LocationFilterField> = {},
): LocationFilterField => ({ id: 1, name: fieldname, fieldname, datatype, ...more })

const fields = [
  field('resourcetypefilter', RESOURCE_TYPE, { code: 'resource-type-filter' }),
  field('locationfilter', LOCATION_DRILLDOWN, { code: 'location-filter' }),
  field('quiet', CHECKBOX, { forms: [1] }),
  field('built', DATE, { forms: [2], showWhenNoForm: true }),
  field('staff', CHECKBOX, { forms: [1], groups: [7] }),
  field('about', TEXT),
]

// A user in group 9 doesn't see `staff`, which is for group 7, but a user without groups does.
// Form 0 stands for no form, where `built` appears because of `showWhenNoForm`.
test.each([
  ['a form', 1, [9], ['resourcetypefilter', 'locationfilter', 'quiet']],
  [
    'a form and somebody without groups',
    1,
    [],
    ['resourcetypefilter', 'locationfilter', 'quiet', 'staff'],
  ],
  ['no form', 0, [7], ['resourcetypefilter', 'locationfilter', 'built']],
])('the fields for %s', (_, formId, groups, names) => {
  expect(visibleFields(fields, formId, groups).map(({ fieldname }) => fieldname)).toEqual(names)
})

test('every field has a value to begin with, and those of other forms are not handed over', () => {
  // The number 12 is not a list, so the location field falls back to an empty one.
  const values = filterRecord(fields, { locationfilter: 12 as never, quiet: true })
  expect(values).toEqual({
    resourcetypefilter: [],
    locationfilter: [],
    quiet: true,
    built: null,
    staff: false,
    about: '',
  })
  // `about` names no form, so its value is kept although `visibleFields` leaves it out.
  expect(Object.keys(valuesOfForm(values, fields, 0))).toEqual([
    'resourcetypefilter',
    'locationfilter',
    'built',
    'about',
  ])
})
