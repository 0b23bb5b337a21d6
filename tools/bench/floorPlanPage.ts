/*
 * Mounts the floor plan map alone, with generated places instead of a server's data. The functions
 * put on `window` change the shared `shown` state, and the render function passes it on to the
 * map.
 */
import '@/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp, h, shallowReactive } from 'vue'
import FloorPlanMap from '@/maps/FloorPlanMap.vue'
import { buildLayerStyles } from '../../src/maps/layers/layerStyles'
import type { Plan } from '@/maps/plan'

const WIDTH = 1600
const HEIGHT = 900

const shown = shallowReactive({
  plan: undefined as Plan | undefined,
  availability: [] as { locationid: number }[],
  layerStyles: buildLayerStyles({ availability: true }),
})

/** Called by `measureFloorPlan.mjs` through `page.evaluate`. */
Object.assign(window, {
  showPlan(imageSrc: string, count: number) {
    // For 144 places this gives 16 columns, 100 wide, and so 9 rows that fill the height of 900.
    const columns = Math.ceil(Math.sqrt((count * WIDTH) / HEIGHT))
    const step = WIDTH / columns
    const locationCoords = new Map(
      Array.from({ length: count }, (_, index) => [
        index + 1,
        [(index % columns) * step + step / 2, Math.floor(index / columns) * step + step / 2],
      ]),
    )
    shown.plan = { floorplanId: count, imageSrc, locationCoords }
    // Every third place is available: 1, 4, 7 and so on.
    shown.availability = Array.from({ length: count / 3 }, (_, index) => ({
      locationid: 3 * index + 1,
    }))
  },
  takeOnePlace() {
    // Place 2 is never among those above. The array is replaced because `shallowReactive` wouldn't
    // notice a push.
    shown.availability = [...shown.availability, { locationid: 2 }]
  },
})

createApp({ render: () => h(FloorPlanMap, { ...shown, class: 'h-dvh' }) })
  .use(createPinia())
  .mount('#app')
