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

/** The plan of desks: its period, and what has arrived of it. It goes on while other pages are open. */
export const useAutoBookDesksStore = defineStore('auto-book-desks', () => {
  const period = shallowRef<{ from: Date; to: Date }>()
  const state = ref<KeptPlan['state']>('planning')
  const env_data = shallowRef<readonly AutobookDay[]>([])
  const affinity_data = shallowRef<readonly AffinityEntry[]>([])
  /** Its page was left for the one before it, which then doesn't lead back at once. */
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

  /** Each run has the server plan and book anew, so a period that is being planned isn't sent again. */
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
  // A change of language, which starts everything anew, leaves the plan alone.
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
    /** The key of what has become of it. */
    title: computed(() => titles[state.value]),
    env_data,
    affinity_data,
    isPutAside,
    start,
    tryAgain,
    forget,
  }
})
