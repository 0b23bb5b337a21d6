import type { Component } from 'vue'
import { pause } from '@/core/waits'
import { lazyComponent } from '@/ui/loading/lazyComponent'

/** For what comes after that which people read first, and before they have read it. */
export function laterComponent<Loaded extends Component>(load: () => Promise<{ default: Loaded }>) {
  return lazyComponent(async () => {
    await pause(200)
    return load()
  })
}
