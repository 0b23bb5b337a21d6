import { h } from 'vue'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { lazyComponent } from '@/ui/loading/lazyComponent'

// Phone-only components. In a browser they load and render nothing, so they need no condition.

export const AutoCheckInOnAgenda = onPhones('AutoCheckInOnAgenda')
export const AutoCheckInSettingsPopover = onPhones('AutoCheckInSettingsPopover')
export const AutoCheckInNotificationListener = onPhones('AutoCheckInNotificationListener')

function onPhones(name: Exclude<keyof typeof import('./phoneOnly'), 'endAutoCheckIn'>) {
  const Piece = lazyComponent(async () => (await import('./phoneOnly'))[name])
  return () => (useAuthkitStore().isWeb ? null : h(Piece))
}
