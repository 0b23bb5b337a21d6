/*
 * Reads the members whenever the group's id changes; `load` can also be called again after a
 * failure.
 */
import { ref, shallowRef, watch } from 'vue'
import { getGroupMemberIds } from '@/core/endpoints/groups'
import type { CollabGroup } from '@/core/records/people/collabGroup'

/** The ids of a group's members, in the server's order. */
export function useGroupMembers(group: () => CollabGroup) {
  const userids = shallowRef<number[]>()
  const hasFailed = ref(false)
  let latest = 0

  async function load() {
    // Numbers each call, so that a slow answer for an earlier group can't replace the current one.
    const mine = ++latest
    const { collabgroupid, grouptype } = group()
    hasFailed.value = false
    try {
      const answer = await getGroupMemberIds(collabgroupid, grouptype)
      if (mine === latest) userids.value = answer
    } catch (error) {
      console.error(error)
      if (mine === latest) hasFailed.value = true
    }
  }

  watch(
    () => group().collabgroupid,
    () => {
      // Cleared first, so the previous group's members don't show under the new one.
      userids.value = undefined
      void load()
    },
    { immediate: true },
  )

  return { userids, hasFailed, load }
}
