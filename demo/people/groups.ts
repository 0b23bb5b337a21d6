/*
 * Defines what a group is, supplies the sample groups with their categories, and decides who sees
 * a group. createGroups returns a map by group id, in which groups refer to people and categories
 * by id only. That map holds personal groups beside the others, so code that reads it for somebody
 * has to apply canSeeGroup itself.
 */
import { COLLAB_GROUP_TYPES, DEFAULT_GROUP_CATEGORY_ID, type CollabGroupType } from '@/core/codes'

/** People who work together and are invited or looked for at once. */
export interface Group {
  id: number
  name: string
  type: CollabGroupType
  category: string
  /**
   * Ids of people, each once, since the member count and the percentage in the office use the
   * length.
   */
  members: number[]
  /** Whose personal group it is. */
  owner?: number
  /** An uploaded picture, as base64 text. */
  picture?: string
}

export const groupCategories = [
  {
    collabgroupcategoryid: DEFAULT_GROUP_CATEGORY_ID,
    categoryname: 'Team',
    translation: 'Team',
    icon: 'account-group',
    forecolour: '#FFFFFF',
    backcolour: '#0A666B',
  },
  {
    collabgroupcategoryid: '2F0C7B5E-9B0D-4E0B-8F3A-6C1D5A7E9B21',
    categoryname: 'Project',
    translation: 'Project',
    icon: 'briefcase',
    forecolour: '#FFFFFF',
    backcolour: '#5A4FB0',
  },
  {
    collabgroupcategoryid: '7D8A1F3C-45B2-4C6E-A9D7-0E2B8C4F6A13',
    categoryname: 'Interest',
    translation: 'Interest',
    icon: 'star',
    forecolour: '#323642',
    backcolour: '#FFBB56',
  },
]

/**
 * Taken by position, so the order of groupCategories matters: a category inserted before Project
 * would shift these names.
 */
const [team = '', project = '', interest = ''] = groupCategories.map(
  ({ collabgroupcategoryid }) => collabgroupcategoryid,
)

/** A large organisation gets one more group, with more than a page of members. */
export function createGroups(peopleCount: number): Map<number, Group> {
  const { PUBLIC, PERSONAL, MEMBERSHIP } = COLLAB_GROUP_TYPES
  // The fixed ids reach up to 40 whatever peopleCount is. Only group 10 depends on it, and needs
  // at least 1,201 people.
  const groups: Group[] = [
    { id: 1, name: 'Design guild', type: PUBLIC, category: team, members: range(1, 9) },
    { id: 2, name: 'Finance and planning', type: PUBLIC, category: team, members: range(10, 16) },
    { id: 3, name: 'Facilities', type: PUBLIC, category: team, members: [2, 3, ...range(17, 21)] },
    { id: 4, name: 'Visitor entrance', type: PUBLIC, category: project, members: range(1, 24, 2) },
    { id: 5, name: 'Research fellows', type: MEMBERSHIP, category: team, members: range(1, 40, 3) },
    {
      id: 6,
      name: 'Rowing crew',
      type: MEMBERSHIP,
      category: interest,
      members: [1, 8, 19, 30, 33],
    },
    { id: 7, name: 'Lunch', type: PERSONAL, category: interest, members: [2, 4, 5, 12], owner: 1 },
    {
      id: 8,
      name: 'Desk neighbours',
      type: PERSONAL,
      category: team,
      members: [6, 7, 8],
      owner: 1,
    },
    { id: 9, name: 'Floor 4', type: PUBLIC, category: team, members: range(1, 25) },
    ...(peopleCount > 1200
      ? [{ id: 10, name: 'Harbour staff', type: PUBLIC, category: team, members: range(1, 1200) }]
      : []),
  ]
  return new Map(groups.map((group) => [group.id, group]))
}

function range(first: number, last: number, step = 1) {
  // The last number is included if a step lands on it: 1 to 40 by 3 gives 14 ids ending in 40, but
  // 1 to 24 by 2 gives 12 ending in 23.
  return Array.from({ length: Math.floor((last - first) / step) + 1 }, (_, n) => first + n * step)
}

/** Personal groups are visible only to their owner, the others to everybody. */
export function canSeeGroup(group: Group, userid: number) {
  // A personal group without an owner would be visible to nobody.
  return group.type !== COLLAB_GROUP_TYPES.PERSONAL || group.owner === userid
}
