import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { registerNotificationToken } from '@/core/endpoints/people'
import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { USER_PREFERENCES } from '@/profile/userPreferences'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'
import * as phone from './phoneShell'

const { autoCheckInFeature: FEATURE, autoCheckInFeatureBanner: BANNER } = USER_PREFERENCES

/**
 * Automatic check-in on this phone: whether it is on, and what the person wants to see of it. The
 * check-in itself is done by the background script, `public/background.js`.
 */
export const useNotificationsStore = defineStore('notifications', () => {
  const { isWeb } = useAuthkitStore()
  const isRegistered = ref(false)
  const isPutOff = ref(false)
  const isBannerDismissed = ref(false)
  /** Counts `unregister` calls, so that a running `register` can tell it was cancelled. */
  let farewells = 0

  function readStorage() {
    isRegistered.value = localStorage.getItem(FEATURE) === 'registered'
    isPutOff.value = !!sessionStorage.getItem(FEATURE)
    isBannerDismissed.value = localStorage.getItem(BANNER) === 'dismissed'
  }
  readStorage()
  onCacheReset('notifications', readStorage)

  /** Whether automatic check-in may be offered; false puts it off until the next start. */
  const autocheckin_notification = computed({
    get: () => !isPutOff.value && !isRegistered.value,
    set(isOffered) {
      if (isOffered) sessionStorage.removeItem(FEATURE)
      else sessionStorage.setItem(FEATURE, String(Date.now()))
      readStorage()
    },
  })

  /** Shown only on a registered phone, so that nobody relies on a check-in that won't happen. */
  const auto_checkin_banner = computed({
    get: () => !isWeb && isRegistered.value && !isBannerDismissed.value,
    set(isShown) {
      if (isShown) localStorage.removeItem(BANNER)
      else localStorage.setItem(BANNER, 'dismissed')
      readStorage()
    },
  })

  /** The opt-out applies to all of the user's phones. */
  const auto_checkin_optout = computed(
    () => useUserProfileStore().profile.getValue(FEATURE) === 'optout',
  )

  /** Registers for push and passes the login token and settings to the background script. */
  async function register() {
    const { token, databaseid, userid } = useAuthkitStore()
    const { t } = useIntlStore()
    const before = farewells
    function checkWanted() {
      if (farewells !== before) throw new Error('Automatic check-in was switched off meanwhile')
    }
    try {
      const registrationtoken = await phone.registerPush()
      checkWanted()
      await phone.dispatch('useToken', {
        token,
        aud: `${databaseid}:${userid}`,
        hostdomain: HOSTDOMAIN.value,
        checkinradius: useSettingsStore().checkinradius,
        strings: {
          title: t('mobile.auto-check-in.title'),
          permission: t('mobile.auto-check-in.notifications.permission'),
          success: t('mobile.auto-check-in.notifications.success'),
        },
      })
      checkWanted()
      await registerNotificationToken({ fcm: { registrationtoken } })
      checkWanted()
      await phone.dispatch('setData', { debug: useFeatureFlagsStore().isAutoCheckInDebugEnabled })
      checkWanted()
      localStorage.setItem(FEATURE, 'registered')
    } catch (error) {
      // Skip this after an `unregister`: the next user may have registered by now.
      if (farewells === before) localStorage.removeItem(FEATURE)
      throw error
    } finally {
      readStorage()
    }
  }

  /** Ends automatic check-in on this phone. It never fails: a logout waits for it. */
  async function unregister() {
    if (isWeb) return
    farewells++
    localStorage.removeItem(FEATURE)
    autocheckin_notification.value = true
    await Promise.all([
      phone.dispatch('clear').catch(console.error),
      phone.unregisterPush().catch(console.error),
    ])
  }

  /** Turns automatic check-in off on all of the user's phones. */
  async function optOut() {
    const { profile } = useUserProfileStore()
    await Promise.all([profile.setKey(FEATURE, 'optout'), unregister()])
  }

  /** Clears the opt-out, so that automatic check-in is offered again on all the user's phones. */
  async function optIn() {
    await useUserProfileStore().profile.saveKey(FEATURE, '')
    autocheckin_notification.value = true
  }

  /** The background script's log lines, for support, newest first. */
  async function background_logs() {
    if (isWeb) return ''
    const { logs } = (await phone.dispatch('getLogs')) as { logs: string }
    try {
      return (JSON.parse(logs) as string[]).join('\n')
    } catch {
      return ''
    }
  }

  return {
    isRegistered,
    autocheckin_notification,
    auto_checkin_banner,
    auto_checkin_optout,
    background_logs,
    register,
    unregister,
    optOut,
    optIn,
  }
})
