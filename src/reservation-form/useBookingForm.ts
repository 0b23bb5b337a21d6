import { computed, ref, shallowRef, watch } from 'vue'
import { groupIdsOf } from '@/core/records/people/user'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { isOutsideWorkPeriods } from '@/reservations/isOutsideWorkPeriods'
import { getMinCleanupTime, getMinPreparationTime } from '@/reservations/preparationTimes'
import { useIntlStore } from '@/session/intlStore'
import { formForPlaces, formWithoutPlaces, type BookingForm } from './formForPlaces'
import { visibleFields } from './visibleFields'

/** A reservation's booking form and fields, which depend on its places, categories and services. */
export function useBookingForm(reservation: ReservationOccurrence, formId?: number | null) {
  const { t } = useIntlStore()
  const settings = useSettingsStore()
  const bookingForm = shallowRef<BookingForm>()
  /** The minimums that the places and services require. */
  const minutes = ref({ preparation: 0, cleanup: 0 })

  const activeForm = settings.forms.find(({ id }) => id === formId)
  let latest = 0

  /** Never rejects: if the places can't be loaded, the standard fields are better than none. */
  async function derive() {
    const mine = ++latest
    const read = async () => {
      const { loadById } = useLocationInfoStore()
      const places = await Promise.all(reservation.locations.map(loadById))
      return places.filter((place) => !!place)
    }
    const places = await read().catch(console.error)
    if (mine !== latest || (!places && bookingForm.value)) return
    const name = t('common.location-filter')
    const { formsByResourceType, fields } = settings
    bookingForm.value =
      formForPlaces(places ?? [], { formsByResourceType, activeForm, name }) ??
      formWithoutPlaces(
        name,
        fields.filter(({ id }) =>
          reservation.fieldvalues.some((own) => own.id === id && own.value),
        ),
      )
  }

  async function readMinutes() {
    const [preparation, cleanup] = await Promise.all([
      getMinPreparationTime(reservation),
      getMinCleanupTime(reservation),
    ])
    return { preparation, cleanup }
  }

  /** A watch key for the places. It also changes when one that failed to load arrives later. */
  const places = () =>
    reservation.locations.map((id) => [id, !!useLocationInfoStore().getCachedLocation(id)]).join()
  watch(places, derive)
  watch(
    () => [places(), reservation.services.join()].join(' '),
    async (_needs, _former, onCleanup) => {
      let isStale = false
      onCleanup(() => (isStale = true))
      const found = await readMinutes().catch(console.error)
      if (found && !isStale) minutes.value = found
    },
    { immediate: true },
  )

  const services = computed(() =>
    settings.availableServices.filter(
      ({ locations, categories }) =>
        fits(locations, reservation.locations) && fits(categories, reservation.categories),
    ),
  )

  const fields = computed(() => {
    if (!bookingForm.value) return []
    return visibleFields({
      form: bookingForm.value,
      definitions: settings.fields,
      reservation,
      groups: groupIdsOf(useUserStore().targetUser),
      // Chosen services must stay removable even if they are no longer offered.
      hasServices:
        services.value.length + reservation.services.length + reservation.orders.length > 0,
      serviceCategories: settings.availableServices.flatMap(({ categories }) => categories ?? []),
    })
  })

  return {
    bookingForm,
    fields,
    services,
    minutes,
    isOutsideWorkPeriods: computed(() => isOutsideWorkPeriods(bookingForm.value, reservation)),
    derive,
  }
}

function fits(limits: readonly number[] | undefined, ids: readonly number[]) {
  return !limits?.length || limits.some((id) => ids.includes(id))
}
