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

/** What a form has to say about a group. */
export interface GroupChange {
  groupname: string
  category: string
  /** Only where they were changed. */
  members?: { before: readonly number[]; now: readonly number[] }
  /** Only where it was changed: a data address, or nothing when there is to be none. */
  avatar?: string
}

interface SentMembers {
  /** The form's list at the last save of it that succeeded. */
  saved?: readonly number[]
  /** Added or removed by a save whose answer is missing. */
  unsure: readonly number[]
}

/** How far the saves of a form have got. */
export interface GroupProgress {
  creation: Creation<string, number>
  members: SentMembers
}

/**
 * Saves a group in up to three steps: itself, its members, its picture. What a step has done stays
 * known, so that whoever saves again after a failure neither makes another group nor keeps members
 * that they have taken out since.
 */
export function groupSaver(type: CollabGroupType, id?: number, former?: GroupProgress) {
  const creator = createOnce(findEmptyGroup, id ? { made: id } : former?.creation)
  const sentMembers = shallowRef<SentMembers>(former?.members ?? { unsure: [] })
  let groupId = 0
  /** The answer to a picture got lost, so it may be stored. */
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
      // Whoever gives two groups one name still means the new one, in which nobody is yet.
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
    // The list replaces the stored one, in which somebody else may have changed something since.
    const stored = id ? await getGroupMemberIds(collabgroupid, type) : before
    const merged = new Set([
      ...stored.filter((member) => !changed.has(member) || now.includes(member)),
      ...now.filter((member) => changed.has(member)),
    ])
    const members = merged.size ? [...merged] : now
    // Before the answer, which a reload doesn't wait for.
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

  /** Each call of the answer goes on with the step that failed. */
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

/** These calls have their own name for what the server says. */
function withItsWords(failure: ServerError & { ErrorMessage?: string }): never {
  // Not a copy, which `isOutcomeUnknown` wouldn't know.
  if (failure.ErrorMessage) failure.message = failure.ErrorMessage
  throw failure
}
