import type { Component } from 'vue'
import { pause } from '@/core/waits'
import { lazyComponent } from '@/ui/loading/lazyComponent'

/** A lazy component whose import is briefly delayed, so that the main content loads first. */
export function laterComponent<Loaded extends Component>(load: () => Promise<{ default: Loaded }>) {
  return lazyComponent(async () => {
    await pause(200)
    return load()
  })
}
