import * as v from 'valibot'

const minutes = v.pipe(v.number(), v.integer(), v.minValue(0))

/** Scripts may write anything there. */
export const reservationSchema = v.looseObject({
  custompreparationtime: minutes,
  customcleanuptime: minutes,
})
