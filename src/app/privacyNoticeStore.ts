import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { isWebAddress } from '@/core/text/isWebAddress'
import { PROFILE_KEYS } from '@/profile/userPreferences'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'
import { onOtherPerson } from '@/session/onOtherPerson'

/** What an organisation wants people to accept before they go on, once for each of its versions. */
export const usePrivacyNoticeStore = defineStore('privacy-notice', () => {
  const hasFailed = ref(false)
  onOtherPerson(() => (hasFailed.value = false))
  const flag = computed(() => useFeatureFlagsStore().flags['FF-privacy-notice'])

  const notice = computed(() => {
    if (!flag.value || hasFailed.value) return null
    const { url, version, en, [useIntlStore().primaryLocale]: own } = flag.value
    const { profile } = useUserProfileStore()
    const accepted = profile.getValue<{ v?: unknown }>(PROFILE_KEYS.PRIVACY_NOTICE)
    // Anything but a web page would run with the rights of this one.
    if ((accepted && accepted.v === version) || !isWebAddress(url)) return null
    return { text: typeof own === 'string' ? own : en, src: url }
  })

  async function accept() {
    const { profile } = useUserProfileStore()
    await profile.setKey(PROFILE_KEYS.PRIVACY_NOTICE, { v: flag.value?.version, time: Date.now() })
  }

  /** Nobody is held up by a notice that can't be shown. */
  function displayFailed() {
    hasFailed.value = true
  }

  return { notice, accept, displayFailed }
})
