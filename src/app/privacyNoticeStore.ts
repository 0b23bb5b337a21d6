import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { isWebAddress } from '@/core/text/isWebAddress'
import { PROFILE_KEYS } from '@/profile/userPreferences'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'
import { onOtherPerson } from '@/session/onOtherPerson'

/** The organisation's privacy notice, which users must accept once per version. */
export const usePrivacyNoticeStore = defineStore('privacy-notice', () => {
  const hasFailed = ref(false)
  onOtherPerson(() => (hasFailed.value = false))
  const flag = computed(() => useFeatureFlagsStore().flags['FF-privacy-notice'])

  const notice = computed(() => {
    if (!flag.value || hasFailed.value) return null
    const { url, version, en, [useIntlStore().primaryLocale]: own } = flag.value
    const { profile } = useUserProfileStore()
    const accepted = profile.getValue<{ v?: unknown }>(PROFILE_KEYS.PRIVACY_NOTICE)
    // Web URLs only: others, such as `javascript:`, would run with this page's rights.
    if ((accepted && accepted.v === version) || !isWebAddress(url)) return null
    return { text: typeof own === 'string' ? own : en, src: url }
  })

  async function accept() {
    const { profile } = useUserProfileStore()
    await profile.setKey(PROFILE_KEYS.PRIVACY_NOTICE, { v: flag.value?.version, time: Date.now() })
  }

  /** Skips a notice that can't be shown, so that it doesn't lock the user out. */
  function displayFailed() {
    hasFailed.value = true
  }

  return { notice, accept, displayFailed }
})
