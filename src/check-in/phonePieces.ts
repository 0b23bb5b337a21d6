import { h } from 'vue'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { lazyComponent } from '@/ui/loading/lazyComponent'

// Automatic check-in is there for phones only. Browsers fetch nothing of it, so place these freely.

export const AutoCheckInOnAgenda = onPhones('AutoCheckInOnAgenda')
export const AutoCheckInSettingsPopover = onPhones('AutoCheckInSettingsPopover')
export const AutoCheckInNotificationListener = onPhones('AutoCheckInNotificationListener')

function onPhones(name: Exclude<keyof typeof import('./phoneOnly'), 'endAutoCheckIn'>) {
  const Piece = lazyComponent(async () => (await import('./phoneOnly'))[name])
  return () => (useAuthkitStore().isWeb ? null : h(Piece))
}
