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
  /** Counts how often the phone was told to forget the person. */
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

  /** Nobody may rely on a check-in that doesn't come: the banner needs a registered phone. */
  const auto_checkin_banner = computed({
    get: () => !isWeb && isRegistered.value && !isBannerDismissed.value,
    set(isShown) {
      if (isShown) localStorage.removeItem(BANNER)
      else localStorage.setItem(BANNER, 'dismissed')
      readStorage()
    },
  })

  /** On all of the person's phones. */
  const auto_checkin_optout = computed(
    () => useUserProfileStore().profile.getValue(FEATURE) === 'optout',
  )

  /** Lets the server's pushes reach this phone, and hands the background script what it needs. */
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
      // Or else the next person may have registered by now.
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

  /** Ends it on all of the person's phones. */
  async function optOut() {
    const { profile } = useUserProfileStore()
    await Promise.all([profile.setKey(FEATURE, 'optout'), unregister()])
  }

  /** Offers it anew, on all of the person's phones. */
  async function optIn() {
    await useUserProfileStore().profile.saveKey(FEATURE, '')
    autocheckin_notification.value = true
  }

  /** The lines that the background script has kept for support, newest first. */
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
