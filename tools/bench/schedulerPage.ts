import '@/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp, h, shallowReactive } from 'vue'
import ReservationGrid from '@/scheduler/grid/ReservationGrid.vue'
import { sampleDay } from '../../src/scheduler/grid/sampleDay'

// Always in the middle of the working day, so that all runs draw the same.
const day = new Date(2026, 5, 9)
const iana = Intl.DateTimeFormat().resolvedOptions().timeZone
const zones = [{ iana, name: 'Here', title: iana }]

// Nobody is signed in: there are neither rules nor groups of places.
window.fetch = async () => Response.json([])

const app = createApp({
  // Like the page, which has its grid before any data.
  render: () => h(ReservationGrid, { ...shown, day, zones, stateOf }),
}).use(createPinia())
const shown = shallowReactive<ReturnType<typeof sampleDay>>({ places: [], reservations: [] })
const stateOf = () => 'ready' as const
const made = sampleDay(day, 300, 10)

/** Called by `measureScheduler.mjs` through `page.evaluate`. */
Object.assign(window, {
  showDay: () => Object.assign(shown, made),
  changeOne() {
    const [reservation] = made.reservations
    if (reservation) reservation.subject = 'Moved to the garden'
  },
})
document.body.style.blockSize = '100dvh'
app.mount('#app')
