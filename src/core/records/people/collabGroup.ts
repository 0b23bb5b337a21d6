import type { CollabGroupType } from '@/core/codes'

/** People who work together; they can be invited, followed and sat next to as one. */
export interface CollabGroup {
  collabgroupid: number
  groupname: string
  grouptype: CollabGroupType
  /** The id of its category. */
  category?: string
  /** The address of its picture. */
  avatar?: string
  membercount?: number
}

export interface CollabGroupCategory {
  collabgroupcategoryid: string
  categoryname: string
  translation?: string
  icon?: string
  forecolour?: string
  backcolour?: string
}

export interface CollabGroupMember {
  collabgroupid: number
  userid: number
}
