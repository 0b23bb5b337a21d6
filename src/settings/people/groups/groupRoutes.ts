import { COLLAB_GROUP_TYPES, type CollabGroupType } from '@/core/codes'

const route = (name: string) => `authenticated.settings.${name}`

/** Where the groups of a type are listed, made and changed: public ones have pages of their own. */
export function groupRoutes(type?: CollabGroupType) {
  return type === COLLAB_GROUP_TYPES.PUBLIC
    ? { list: route('public-groups'), new: route('public-groups.new'), edit: route('public-group') }
    : { list: route('groups'), new: route('groups.new'), edit: route('group') }
}
