import type { RouteRecordRaw } from 'vue-router'
import { COLLAB_GROUP_TYPES } from '@/core/codes'
import { fetchCode } from '@/core/fetchCode'

const root = 'authenticated.settings'

/** A page that is named by its path, such as "authenticated.settings.working-days". */
function page(
  path: string,
  component: RouteRecordRaw['component'],
  title = `mobile.page-title.${path}`,
) {
  return { path, name: `${root}.${path}`, component, meta: { title } } as RouteRecordRaw
}

const groupTitles = {
  index: 'mobile.page-title.collab-groups',
  new: 'mobile.page-title.collab-groups-new',
  edit: 'mobile.page-title.collab-group-edit',
}

const groupPages = {
  index: () => import('@/settings/people/groups/CollabGroupListPage.vue'),
  new: () => import('@/settings/people/groups/CollabGroupPage.vue'),
}

/** A list, which opens with a link to its name alone, and the page that adds to it. */
function list(
  path: string,
  titles: { index: string; new: string },
  pages: { index: RouteRecordRaw['component']; new: RouteRecordRaw['component'] },
  rest: { props?: object; beforeEnter?: RouteRecordRaw['beforeEnter'] } = {},
) {
  const name = `${root}.${path}`
  return {
    path,
    name,
    redirect: { name: `${name}.index` },
    beforeEnter: rest.beforeEnter,
    children: [
      {
        path: '',
        name: `${name}.index`,
        component: pages.index,
        meta: { title: titles.index },
        props: rest.props,
      },
      {
        path: 'new',
        name: `${name}.new`,
        component: pages.new,
        meta: { title: titles.new },
        props: rest.props,
      },
    ],
  } as RouteRecordRaw
}

const publicGroups = {
  props: { collabGroupType: COLLAB_GROUP_TYPES.PUBLIC },
  beforeEnter: async () =>
    (await fetchCode(() => import('@/settings/people/enterPublicGroups'))).enterPublicGroups(),
}

export const settingsRoutes: RouteRecordRaw = {
  path: 'settings',
  name: root,
  redirect: { name: `${root}.index` },
  component: () => import('@/settings/SettingsArea.vue'),
  children: [
    {
      path: '',
      name: `${root}.index`,
      component: () => import('@/settings/menu/SettingsIndexPage.vue'),
    },
    page('profile', () => import('@/settings/profile/ProfileSettingsPage.vue')),
    page('theme', () => import('@/settings/theme/ThemeSettingsPage.vue')),
    page('working-days', () => import('@/settings/working-days/WorkingDaysPage.vue')),
    page('password', () => import('@/settings/password/PasswordSettingsPage.vue')),
    page(
      'permission-and-consent',
      () => import('@/settings/preferences/PermissionConsentPage.vue'),
    ),
    page('free-time', () => import('@/settings/preferences/FreeTimePage.vue')),
    page(
      'wayfinding',
      () => import('@/settings/preferences/WayfindingPage.vue'),
      'mobile.page-title.way-finding',
    ),
    page('about', () => import('@/settings/AboutPage.vue')),
    { path: 'map', name: `${root}.map`, redirect: { name: `${root}.index` } },
    page('delegates', () => import('@/settings/people/delegates/DelegatesPage.vue')),
    list(
      'contacts',
      { index: 'mobile.page-title.contacts', new: 'mobile.page-title.contact-new' },
      {
        index: () => import('@/settings/people/contacts/ContactsPage.vue'),
        new: () => import('@/settings/people/contacts/ContactEditPage.vue'),
      },
    ),
    {
      path: 'contact/:contact_id',
      name: `${root}.contact`,
      component: () => import('@/settings/people/contacts/ContactEditPage.vue'),
      meta: { title: 'mobile.page-title.contact-edit' },
      props: ({ params }) => ({ contactId: params.contact_id }),
    },
    list('groups', groupTitles, groupPages),
    {
      path: 'group/:group_id',
      name: `${root}.group`,
      component: groupPages.new,
      meta: { title: groupTitles.edit },
      props: ({ params }) => ({ collabGroupIds: [params.group_id] }),
    },
    list('public-groups', groupTitles, groupPages, publicGroups),
    {
      path: 'public-group/:group_id',
      name: `${root}.public-group`,
      component: groupPages.new,
      meta: { title: groupTitles.edit },
      beforeEnter: publicGroups.beforeEnter,
      props: ({ params }) => ({ collabGroupIds: [params.group_id], ...publicGroups.props }),
    },
  ],
}
