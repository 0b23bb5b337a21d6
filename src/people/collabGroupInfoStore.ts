/*
 * Caches groups by id and the group categories as one lookup object, and drops both when another
 * person takes over the session. The lists of public and other groups are passed through from the
 * endpoint without being stored here.
 */
import { defineStore } from 'pinia'
import { COLLAB_GROUP_TYPES } from '@/core/codes'
import { keptValue } from '@/core/caches/keptValue'
import {
  getCollabGroupById,
  getCollabGroupCategories,
  getEveryCollabGroup,
} from '@/core/endpoints/groups'
import type { CollabGroupCategory } from '@/core/records/people/collabGroup'
import { recordsById } from '@/core/caches/recordsById'
import { onOtherPerson } from '@/session/onOtherPerson'

export const useCollabGroupInfoStore = defineStore('collab-group-info', () => {
  const groups = recordsById(getCollabGroupById)
  const categories = keptValue(readCategories)
  onOtherPerson(() => {
    groups.forgetAll()
    categories.forget()
  })

  async function readCategories(): Promise<Record<string, CollabGroupCategory> | null> {
    const list = await getCollabGroupCategories()
    // Null stands for a failed read. An empty list passes this check and gives an empty object, so
    // callers can tell the two apart.
    if (!list) return null
    // If two categories had the same id, the later one would win.
    return Object.fromEntries(list.map((category) => [category.collabgroupcategoryid, category]))
  }

  function loadAllPublicCollabGroups() {
    return getEveryCollabGroup([COLLAB_GROUP_TYPES.PUBLIC])
  }

  function loadAllNonPublicCollabGroups() {
    const { PERSONAL, MEMBERSHIP } = COLLAB_GROUP_TYPES
    return getEveryCollabGroup([PERSONAL, MEMBERSHIP])
  }

  return {
    loadById: groups.loadById,
    /** Reactive; null until the group is loaded. */
    getCachedGroup: groups.getCached,
    /** By category id; null when they could not be read. */
    loadCategories: categories.read,
    loadAllPublicCollabGroups,
    loadAllNonPublicCollabGroups,
    /** Call after groups have changed. The categories stay cached. */
    resetCache: groups.forgetAll,
  }
})
