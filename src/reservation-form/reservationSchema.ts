import * as v from 'valibot'

const minutes = v.pipe(v.number(), v.integer(), v.minValue(0))

/** Validates these two fields, since scripts may write anything into them. */
export const reservationSchema = v.looseObject({
  custompreparationtime: minutes,
  customcleanuptime: minutes,
})
