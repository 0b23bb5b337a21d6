import { COLLAB_GROUP_TYPES, type CollabGroupType } from '@/core/codes'

const route = (name: string) => `authenticated.settings.${name}`

/** The route names for listing, creating and editing groups. Public groups have their own. */
export function groupRoutes(type?: CollabGroupType) {
  return type === COLLAB_GROUP_TYPES.PUBLIC
    ? { list: route('public-groups'), new: route('public-groups.new'), edit: route('public-group') }
    : { list: route('groups'), new: route('groups.new'), edit: route('group') }
}
