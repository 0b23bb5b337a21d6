import { useNotificationsStore } from './notificationsStore'

/** Bundles the phone-only code of automatic check-in into one lazily loaded module. */

export { default as AutoCheckInNotificationListener } from './AutoCheckInNotificationListener'
export { default as AutoCheckInOnAgenda } from './AutoCheckInOnAgenda.vue'
export { default as AutoCheckInSettingsPopover } from './AutoCheckInSettingsPopover.vue'

export async function endAutoCheckIn() {
  await useNotificationsStore().unregister()
}
