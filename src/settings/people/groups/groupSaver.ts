import { shallowReadonly, shallowRef } from 'vue'
import { COLLAB_GROUP_TYPES, type CollabGroupType } from '@/core/codes'
import {
  deleteCollabGroupAvatar,
  getEveryCollabGroup,
  getGroupMemberIds,
  saveCollabGroupAvatar,
  saveCollabGroupMembersPersonal,
  saveCollabGroupMembersPublic,
  saveCollabGroupPersonal,
  saveCollabGroupPublic,
} from '@/core/endpoints/groups'
import { isOutcomeUnknown, type ServerError } from '@/core/server/transport'
import { createOnce, type Creation } from '@/saving/createOnce'
import { lookUpOutcome } from '@/session/undone'
import { pictureData } from '../../pictures/useStoredPicture'
import { hasSameIds } from '../hasSameIds'

/** The group form's values to save. */
export interface GroupChange {
  groupname: string
  category: string
  /** Set only if the members changed. */
  members?: { before: readonly number[]; now: readonly number[] }
  /** Set only if the picture changed: a data URL, or an empty string to remove it. */
  avatar?: string
}

interface SentMembers {
  /** The form's member list at its last successful save. */
  saved?: readonly number[]
  /** Ids added or removed by a save that has had no response. */
  unsure: readonly number[]
}

/** How far the saves of a form have got. */
export interface GroupProgress {
  creation: Creation<string, number>
  members: SentMembers
}

/**
 * Saves a group in up to three steps: the record, its members, its picture. Progress is remembered,
 * so that saving again after a failure neither creates a second group nor keeps members that the
 * user has removed since.
 */
export function groupSaver(type: CollabGroupType, id?: number, former?: GroupProgress) {
  const creator = createOnce(findEmptyGroup, id ? { made: id } : former?.creation)
  const sentMembers = shallowRef<SentMembers>(former?.members ?? { unsure: [] })
  let groupId = 0
  /** The response to a picture change was lost, so it may have been applied. */
  let isAvatarUnsure = false

  const isPublic = type === COLLAB_GROUP_TYPES.PUBLIC

  async function saveGroup({ groupname, category }: GroupChange) {
    const save = isPublic ? saveCollabGroupPublic : saveCollabGroupPersonal
    groupId = await creator.save(groupname, async (made) => {
      const answer = await save({
        collabgroupid: made ?? null,
        groupname,
        category,
        grouptype: type,
      })
      return made ?? answer?.collabgroupid
    })
  }

  async function findEmptyGroup(name: string) {
    for (const { collabgroupid, groupname } of await getEveryCollabGroup([type])) {
      // Names aren't unique: the newly created group is the one without members.
      if (groupname === name && !(await getGroupMemberIds(collabgroupid, type)).length)
        return collabgroupid
    }
    return undefined
  }

  async function saveMembers(
    collabgroupid: number,
    { before, now }: { before: readonly number[]; now: readonly number[] },
  ) {
    const save = isPublic ? saveCollabGroupMembersPublic : saveCollabGroupMembersPersonal
    const earlier = sentMembers.value
    const changed = new Set([
      ...earlier.unsure,
      ...before.filter((member) => !now.includes(member)),
      ...now.filter((member) => !before.includes(member)),
    ])
    // The save replaces the whole list, so merge in changes that others have made since.
    const stored = id ? await getGroupMemberIds(collabgroupid, type) : before
    const merged = new Set([
      ...stored.filter((member) => !changed.has(member) || now.includes(member)),
      ...now.filter((member) => changed.has(member)),
    ])
    const members = merged.size ? [...merged] : now
    // Record this before sending, since the page may reload before the response arrives.
    sentMembers.value = { ...earlier, unsure: [...changed] }
    try {
      await save(members.map((userid) => ({ collabgroupid, userid })))
    } catch (error) {
      if (!isOutcomeUnknown(error)) {
        sentMembers.value = earlier
        throw error
      }
      const found = await lookUpOutcome(() => getGroupMemberIds(collabgroupid, type))
      if (!found || !hasSameIds(found, members)) throw error
    }
    sentMembers.value = { saved: now, unsure: [] }
  }

  async function saveAvatar(collabgroupid: number, avatar: string) {
    const key = { collabgroupid, collabgrouptype: type }
    try {
      if (avatar) await saveCollabGroupAvatar({ ...key, image: pictureData(avatar) })
      else await deleteCollabGroupAvatar(key)
    } catch (error) {
      isAvatarUnsure ||= isOutcomeUnknown(error)
      throw error
    }
  }

  /** Returns a function that runs the steps. Calling it again resumes at the step that failed. */
  function begin(change: GroupChange) {
    const { members, avatar } = change
    const steps = [
      () => saveGroup(change),
      ...(members ? [() => saveMembers(groupId, members)] : []),
      ...(avatar === undefined ? [] : [() => saveAvatar(groupId, avatar)]),
    ]
    return async () => {
      while (steps[0]) {
        await steps[0]().catch(withItsWords)
        steps.shift()
      }
    }
  }

  return {
    begin,
    isAvatarUnsure: () => isAvatarUnsure,
    members: shallowReadonly(sentMembers),
    progress: (): GroupProgress => ({ creation: creator.progress(), members: sentMembers.value }),
  }
}

/** These endpoints return their error text in `ErrorMessage`; copies it to `message`. */
function withItsWords(failure: ServerError & { ErrorMessage?: string }): never {
  // Mutate the error: `isOutcomeUnknown` wouldn't recognise a copy.
  if (failure.ErrorMessage) failure.message = failure.ErrorMessage
  throw failure
}
