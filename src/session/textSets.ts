/** Maps the names that components use for texts to translation keys. */
type Keys = Record<string, string>
type Lookup = (key: string, values?: Record<string, unknown>) => string

/**
 * Shared by the patterns and by `timeFormat`, so that both take their texts from the same
 * calendar.
 */
const culture = 'culture.calendars.standard'

/**
 * Only texts without placeholders belong here, since `translate` passes no values to the lookup.
 * The names on the left become the properties of the result, and through it of
 * `LocationCardStrings`.
 */
const locationCardKeys = {
  groupCapability: 'outlookui.location-profile.group-capability',
  cateringCapability: 'outlookui.location-profile.catering-capability',
  videoCapability: 'outlookui.location-profile.video-capability',
  seatingCapacity: 'outlookui.location-profile.seating-capacity',
  threeDots: 'outlookui.manage-locations.three-dots',
  workingHours: 'outlookui.location-profile.working-hours',
  withinHours: 'outlookui.location-profile.within-hours',
  viewDetails: 'mobile.view-details',
  notWithinHours: 'outlookui.location-profile.not-within-hours',
  buttonText: 'outlookui.location-profile.select-location',
  servicesTitle: 'outlookui.location-profile.services',
  amenitiesTitle: 'outlookui.location-profile.amenities',
  showLocationInfo: 'outlookui.manage-locations.selected-locations-slide-up.location-info',
  cancel: 'common.cancel',
  close: 'common.close',
  confirm: 'common.confirm',
  loading: 'common.loading',
  retry: 'common.retry',
  showLess: 'common.show-less',
  showMore: 'common.show-more',
  next: 'common.next',
  nextImage: 'common.next-image',
  previous: 'common.previous',
  previousImage: 'common.previous-image',
  profileHide: 'outlookui.location-profile.hide',
  profileShow: 'outlookui.location-profile.show',
  profileMins: 'outlookui.location-profile.mins',
  profileLessDetails: 'outlookui.location-profile.less-details',
  profileMoreDetails: 'outlookui.location-profile.more-details',
  prepTime: 'outlookui.reservation.prep-time',
  cleanupTime: 'outlookui.reservation.cleanup-time',
  available: 'common.locationVM.available',
  busy: 'common.locationVM.busy',
  location: 'common.location',
  scrollLeft: 'common.scroll-left',
  scrollRight: 'common.scroll-right',
  zoomExtent: 'outlookui.zoom-extent',
  zoomIn: 'outlookui.zoom-in',
  zoomOut: 'outlookui.zoom-out',
  upShift: 'common.move-up',
  downShift: 'common.move-down',
  leftShift: 'common.move-left',
  rightShift: 'common.move-right',
  panExtent: 'common.pan-extent',
  seeAll: 'mobile.see-all',
  floorPlan: 'common.floor-plan',
  timePattern: `${culture}.patterns.t`,
  monthPattern: `${culture}.patterns.m`,
  datePattern: `${culture}.patterns.d`,
}

/**
 * Six of the icons below share this one text.
 */
const service = 'common.header.services'
/**
 * The names are image file names, so a text is found by the icon it goes with. An image without an
 * entry here has no text in the result.
 */
const summaryKeys = {
  'res-details-clock.png': 'outlookui.res-email.date-and-time',
  'res-details-prep16.png': 'outlookui.res-email.preparation-details',
  'res-details-clean16.png': 'outlookui.res-email.cleanup-details',
  'res-details-location.png': 'common.location',
  'res-details-checkin.png': 'common.checkin',
  'res-details-attendee.png': 'outlookui.res-email.host-details',
  'res-details-waiting.gif': service,
  'res-details-av.png': service,
  'res-details-vc.png': service,
  'res-details-coffee.png': service,
  'res-details-conn.png': service,
  'res-details-room-layout.png': service,
  'res-details-contact.png': 'outlookui.res-email.contact-details',
  'res-details-hotel.png': 'outlookui.res-email.hotel-details',
}

/**
 * Inferred from the function, so a name added to the table or to the returned object appears here
 * by itself.
 */
export type LocationCardStrings = ReturnType<typeof locationCardStrings>

/**
 * The plain texts are looked up during the call and keep the language of that moment; after a
 * change of language the function has to be called again to renew them.
 */
export function locationCardStrings(t: Lookup) {
  return {
    ...translate(t, locationCardKeys),
    timeFormat: timeFormat(t),
    // This and the next three are functions because their value is known only when the text is
    // shown; they do their lookup at each call.
    availabilityTitle: (date: string) => t('common.availabilityFor', { date }),
    floorPlanForStr: (floor: string) => t('common.floor-plan-for', { floor }),
    picOfLocationDetailsBelowStr: (locationName: string) =>
      t('common.pic-of-location-details-below', { locationName }),
    viewDetailsOfLocation: (locationName: string) =>
      t('common.view-details-of-location', { locationName }),
  }
}

/**
 * Returned as `Keys` rather than with the exact names, so that callers can index it with any
 * string.
 */
export function reservationSummaryStrings(t: Lookup): Keys {
  return translate(t, summaryKeys)
}

/**
 * Built by hand because the card wants these three grouped in an object, while `translate` gives a
 * flat one.
 */
function timeFormat(t: Lookup) {
  return {
    am: t(`${culture}.AM.AM-1`),
    pm: t(`${culture}.PM.PM-1`),
    colon: t(`${culture}.colon`),
  }
}

/**
 * Keeps the names and replaces each key by its text: `{ cancel: 'common.cancel' }` becomes `{
 * cancel: t('common.cancel') }`. The cast restores the exact names, which `Object.fromEntries`
 * loses.
 */
function translate<K extends Keys>(t: Lookup, keys: K) {
  return Object.fromEntries(Object.entries(keys).map(([name, key]) => [name, t(key)])) as {
    [name in keyof K]: string
  }
}
