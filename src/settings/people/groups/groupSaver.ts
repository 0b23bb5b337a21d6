import { COLLAB_GROUP_TYPES, type CollabGroupType } from '@/core/codes'
import {
  deleteCollabGroupAvatar,
  getAllCollabGroups,
  getGroupMemberIds,
  saveCollabGroupAvatar,
  saveCollabGroupMembersPersonal,
  saveCollabGroupMembersPublic,
  saveCollabGroupPersonal,
  saveCollabGroupPublic,
} from '@/core/endpoints/groups'
import { isAnswerLost, NoAnswerError, type ServerError } from '@/core/server/transport'
import { pictureData } from '../../pictures/useStoredPicture'

/** What a form has to say about a group. */
export interface GroupChange {
  groupname: string
  category: string
  /** Only where they were changed. */
  members?: { before: readonly number[]; now: readonly number[] }
  /** Only where it was changed: a data address, or nothing when there is to be none. */
  avatar?: string
}

/**
 * Saves a group in up to three steps: itself, its members, its picture. The group that the first one
 * has made stays known, so that whoever saves again after a failure doesn't make another.
 */
export function groupSaver(type: CollabGroupType, id?: number) {
  let groupId = id
  /** The name of a new group of which nobody knows whether it was made. */
  let unanswered: string | undefined

  const isPublic = type === COLLAB_GROUP_TYPES.PUBLIC

  async function saveGroup({ groupname, category }: GroupChange): Promise<void> {
    groupId ??= await findUnanswered()
    const save = isPublic ? saveCollabGroupPublic : saveCollabGroupPersonal
    try {
      const answer = await save({
        collabgroupid: groupId ?? null,
        groupname,
        category,
        grouptype: type,
      })
      groupId ??= answer?.collabgroupid
      if (!groupId) throw new NoAnswerError(200)
    } catch (error) {
      if (groupId || !isAnswerLost(error)) throw error
      unanswered = groupname
      // Nobody is told of a failure that was none.
      groupId = (await findUnanswered().catch(console.warn)) ?? undefined
      if (!groupId) throw error
      await saveGroup({ groupname, category })
    }
  }

  async function findUnanswered() {
    if (unanswered === undefined) return undefined
    const groups = await getAllCollabGroups({ groupTypes: [type] })
    for (const { collabgroupid, groupname } of groups) {
      // Whoever gives two groups one name still means the new one, in which nobody is yet.
      if (groupname === unanswered && !(await getGroupMemberIds(collabgroupid, type)).length)
        return collabgroupid
    }
    return undefined
  }

  async function saveMembers(
    collabgroupid: number,
    { before, now }: { before: readonly number[]; now: readonly number[] },
  ) {
    const save = isPublic ? saveCollabGroupMembersPublic : saveCollabGroupMembersPersonal
    // The list replaces the stored one, in which somebody else may have changed something since.
    const stored = id ? await getGroupMemberIds(collabgroupid, type) : []
    const removed = new Set(before.filter((member) => !now.includes(member)))
    const added = now.filter((member) => !before.includes(member))
    const merged = new Set([...stored.filter((member) => !removed.has(member)), ...added])
    const members = merged.size ? [...merged] : now
    await save(members.map((userid) => ({ collabgroupid, userid })))
  }

  async function saveAvatar(collabgroupid: number, avatar: string) {
    const key = { collabgroupid, collabgrouptype: type }
    if (avatar) await saveCollabGroupAvatar({ ...key, image: pictureData(avatar) })
    else await deleteCollabGroupAvatar(key)
  }

  /** Each call of the answer goes on with the step that failed. */
  return function begin(change: GroupChange) {
    const { members, avatar } = change
    const steps = [
      () => saveGroup(change),
      ...(members ? [() => saveMembers(groupId ?? 0, members)] : []),
      ...(avatar === undefined ? [] : [() => saveAvatar(groupId ?? 0, avatar)]),
    ]
    return async () => {
      while (steps[0]) {
        await steps[0]().catch(withItsWords)
        steps.shift()
      }
    }
  }
}

/** These calls have their own name for what the server says. */
function withItsWords(failure: ServerError & { ErrorMessage?: string }): never {
  if (!failure.ErrorMessage) throw failure
  throw { ...failure, message: failure.ErrorMessage }
}
