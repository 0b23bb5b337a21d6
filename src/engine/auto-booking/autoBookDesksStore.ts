import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import type { AffinityEntry, AutobookFeedback } from '@/core/records/automaticBooking'
import { isSame } from '@/core/records/recordCopy'
import { signedInPerson } from '@/session/onOtherPerson'
import { keepPlan, takePlan, type KeptPlan } from './keptPlan'
import { plannedDay, type AutobookDay } from './plan/insights'
import { RefusedError, useWsconnStore } from './wsconnStore'

const titles = {
  planning: 'orvanta.modules.auto-book-desks.title-1',
  planned: 'orvanta.modules.auto-book-desks.title-2',
  unheard: 'engine.auto-booking.so-far',
  lost: 'engine.auto-booking.stopped',
  refused: 'engine.auto-booking.stopped',
}

/** The current plan: its period and the days received so far. It outlives the pages. */
export const useAutoBookDesksStore = defineStore('auto-book-desks', () => {
  const period = shallowRef<{ from: Date; to: Date }>()
  const state = ref<KeptPlan['state']>('planning')
  const env_data = shallowRef<readonly AutobookDay[]>([])
  const affinity_data = shallowRef<readonly AffinityEntry[]>([])
  /** The user went back from the results, so the home page must not redirect to them. */
  const isPutAside = ref(false)
  let latest = Symbol()

  function hear({ type, state, data }: AutobookFeedback) {
    if (type === 2) affinity_data.value = data ?? []
    else if (state === 'start') env_data.value = []
    else if (state !== 'end') {
      const day = plannedDay(data ?? [])
      if (day) env_data.value = [...env_data.value, day]
    }
  }

  /** Every run books desks, so a period that is already being planned isn't sent again. */
  async function start(from: Date, to: Date) {
    if (state.value === 'planning' && isSame(period.value, { from, to })) return
    const mine = (latest = Symbol())
    const isCurrent = () => mine === latest
    period.value = { from, to }
    state.value = 'planning'
    env_data.value = []
    affinity_data.value = []
    isPutAside.value = false
    try {
      await useWsconnStore().startAutobook({ from, to }, (news) => isCurrent() && hear(news))
      if (isCurrent()) state.value = 'planned'
    } catch (error) {
      console.error(error)
      if (isCurrent()) state.value = error instanceof RefusedError ? 'refused' : 'lost'
    }
  }

  async function tryAgain() {
    if (period.value) await start(period.value.from, period.value.to)
  }

  function forget() {
    latest = Symbol()
    period.value = undefined
    env_data.value = []
    affinity_data.value = []
    isPutAside.value = false
    // The next run opens a fresh socket, in case the server has stopped answering on this one.
    useWsconnStore().close()
  }

  watch([period, state, env_data, affinity_data], () =>
    keepPlan(
      period.value && {
        period: period.value,
        state: state.value,
        days: env_data.value,
        affinities: affinity_data.value,
      },
    ),
  )
  // Watches the person rather than the token, so that a change of language keeps the plan.
  watch(
    signedInPerson,
    () => {
      forget()
      const kept = takePlan()
      if (!kept) return
      period.value = kept.period
      env_data.value = kept.days
      affinity_data.value = kept.affinities
      state.value = kept.state === 'planning' ? 'unheard' : kept.state
    },
    { immediate: true, flush: 'sync' },
  )

  return {
    bookFrom: computed(() => period.value?.from),
    bookTo: computed(() => period.value?.to),
    state,
    /** The translation key of the heading for the current state. */
    title: computed(() => titles[state.value]),
    env_data,
    affinity_data,
    isPutAside,
    start,
    tryAgain,
    forget,
  }
})
