import { promiseTimeout } from '@vueuse/core'
import { lazyComponent } from '@/ui/loading/lazyComponent'

/** Comes after what people read first, and before they have read it. */
export const SwipeToNeighbour = lazyComponent(async () => {
  await promiseTimeout(200)
  return import('@/ui/carousel/SwipeToNeighbour.vue')
})
