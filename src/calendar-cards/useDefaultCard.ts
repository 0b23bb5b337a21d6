import { computed, ref, watch } from 'vue'
import { ATTENDEE_TYPE, RESERVATION_STATUS_TYPES, RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { formatDate, timezoneShortName } from '@/core/dates/formatDate'
import type { Attendee } from '@/core/records/people/attendee'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useContactInfoStore } from '@/people/contactInfoStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'
import type { CardData } from './cardData'
import { CARD_STATUS_COLOURS, cardColourKey, cardStatus } from './cardStatus'
import { escapeMarkup } from './RichText'

const { DEFAULT, EXTERNAL } = RESERVATION_STATUS_TYPES

/** A card's data before rules run; null until the names of its people and places are loaded. */
export function useDefaultCard(reservation: () => ReservationOccurrence) {
  const { t } = useIntlStore()
  const { getCachedLocation, loadById: loadLocation } = useLocationInfoStore()
  const { getCachedContact, loadById: loadContact } = useContactInfoStore()
  const isReady = ref(false)

  const missing = computed(() => {
    const { locations, attendees } = reservation()
    return {
      places: locations.filter((id) => !getCachedLocation(id)),
      // Guests who aren't contacts need no look-up: their name is on the attendee.
      people: attendees.flatMap(({ userid }) =>
        userid && userid > 0 && !getCachedContact(userid, true) ? userid : [],
      ),
    }
  })
  watch(
    missing,
    async ({ places, people }) => {
      const reads = [...places.map(loadLocation), ...people.map((id) => loadContact(id, true))]
      // Show the card even if some names fail to load.
      for (const outcome of reads.length ? await Promise.allSettled(reads) : []) {
        if (outcome.status === 'rejected') console.error('calendar card error', outcome.reason)
      }
      isReady.value = true
    },
    { immediate: true },
  )

  // Separate computeds, so that the card isn't rebuilt on every tick of the clock.
  const status = computed(() => cardStatus(reservation(), useServerClockStore().utcnow))
  const colourKey = computed(() => cardColourKey(reservation(), useServerClockStore().utcnow))

  function nameOf({ userid = 0, user }: Attendee) {
    return getCachedContact(userid, true)?.name ?? user?.name ?? ''
  }

  function markedNameOf(attendee: Attendee) {
    const name = escapeMarkup(nameOf(attendee))
    return name && attendee.hasDeclined ? `<s>${name}</s>` : name
  }

  function joined(names: (string | undefined)[]) {
    return names.filter(Boolean).join(`${t('culture.list-separator')} `)
  }

  function timesOf({
    utcstartdate,
    utcenddate,
    startdate,
    enddate,
    timezone,
    reservationtype,
  }: ReservationOccurrence) {
    const { allTimezones, tz_map } = useSettingsStore()
    const { device_tz_iana, timezone: ownZone } = useAuthkitStore()
    const code = timezone || ownZone || ''
    const zone = tz_map[code] ?? device_tz_iana
    const pattern = t('culture.calendars.standard.patterns.t')
    // An unsaved reservation may have no UTC times yet, only wall-clock times.
    const [start, end] =
      utcstartdate && utcenddate
        ? [utcstartdate, utcenddate].map((date) => formatDate(date, { pattern, timezone: zone }))
        : [startdate, enddate].map((date) => formatDate(date, { pattern }))
    // A permanent reservation spans the day in the zone it was loaded for, maybe not its own.
    const isPermanent = reservationtype === RESERVATION_TYPE_FLAGS.PERMANENT
    if (isPermanent && start !== formatDate(startdate, { pattern }))
      return t('common.vx3calendar.all-day')
    const zoneName =
      allTimezones.find((entry) => entry.code === code)?.standardcode ||
      timezoneShortName(utcstartdate ?? startdate, zone)
    return `${start} - ${end} ${zoneName}`
  }

  return computed((): CardData | null => {
    if (!isReady.value) return null
    const { subject, attendees, locations, services } = reservation()
    const invited = attendees.filter(({ userid }) => userid)
    const hosts = invited.filter(({ attendeetype }) => attendeetype === ATTENDEE_TYPE.HOST)
    const places = joined(locations.map((id) => getCachedLocation(id)?.name))
    const { availableServicesMap } = useSettingsStore()
    const ordered = services.map((id) => availableServicesMap[id]?.name)
    const hasText = status.value !== DEFAULT && status.value !== EXTERNAL
    return {
      line1: subject,
      line2: timesOf(reservation()),
      line3: joined(invited.map(markedNameOf)),
      line4: places && `@${places}`,
      statusBar: joined([
        joined(hosts.map(nameOf)),
        places && `@${places}`,
        subject,
        joined(ordered),
      ]),
      ...CARD_STATUS_COLOURS[colourKey.value],
      status: hasText ? t(`mobile.reservation-status.${status.value}`) : '',
      statusType: status.value,
      reservationstatustypes: RESERVATION_STATUS_TYPES,
    }
  })
}
