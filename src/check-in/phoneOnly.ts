import { useNotificationsStore } from './notificationsStore'

/** All that phones need for automatic check-in, as one file. */

export { default as AutoCheckInNotificationListener } from './AutoCheckInNotificationListener'
export { default as AutoCheckInOnAgenda } from './AutoCheckInOnAgenda.vue'
export { default as AutoCheckInSettingsPopover } from './AutoCheckInSettingsPopover.vue'

export async function endAutoCheckIn() {
  await useNotificationsStore().unregister()
}
