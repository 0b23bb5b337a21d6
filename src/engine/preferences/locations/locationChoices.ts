/*
 * Pairs each location preference with its text key, icon and colour, in a fixed order. `as const`
 * keeps the literal types, so `type` stays as narrow as the constants themselves.
 */
import { LOCATION_PREFERENCE } from '@/core/records/automaticBooking'

const { ALLOW, PREFER, IGNORE } = LOCATION_PREFERENCE

/** The preferences that a location can have. */
export const locationChoices = [
  {
    type: ALLOW,
    text: 'orvanta.modules.work-preference.edit-location.allow',
    icon: 'help-circle',
    color: 'text-hint',
  },
  {
    type: PREFER,
    text: 'orvanta.modules.work-preference.edit-location.prefer',
    icon: 'check-circle',
    color: 'text-progress',
  },
  {
    type: IGNORE,
    text: 'orvanta.modules.work-preference.edit-location.ignore',
    icon: 'close-circle',
    color: 'text-danger',
  },
] as const
