import type { RouteRecordRaw } from 'vue-router'
import { COLLAB_GROUP_TYPES } from '@/core/firstCodes'
import { guard, page } from './page'

const root = 'authenticated.settings'

/** A page that is named by its path, such as "authenticated.settings.working-days". */
function settingsPage(
  path: string,
  name: Parameters<typeof page>[0],
  title = `mobile.page-title.${path}`,
) {
  return { path, name: `${root}.${path}`, component: page(name), meta: { title } } as RouteRecordRaw
}

const groupTitles = {
  index: 'mobile.page-title.collab-groups',
  new: 'mobile.page-title.collab-groups-new',
  edit: 'mobile.page-title.collab-group-edit',
}

const groupPages = {
  index: page('CollabGroupListPage'),
  new: page('CollabGroupPage'),
}

/** The routes of a list page and its "new" page. The parent route redirects to the list. */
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
  beforeEnter: guard('enterPublicGroups'),
}

export const settingsRoutes: RouteRecordRaw = {
  path: 'settings',
  name: root,
  redirect: { name: `${root}.index` },
  component: page('SettingsArea'),
  children: [
    {
      path: '',
      name: `${root}.index`,
      component: page('SettingsIndexPage'),
    },
    settingsPage('profile', 'ProfileSettingsPage'),
    settingsPage('theme', 'ThemeSettingsPage'),
    settingsPage('working-days', 'WorkingDaysPage'),
    settingsPage('password', 'PasswordSettingsPage'),
    settingsPage('permission-and-consent', 'PermissionConsentPage'),
    settingsPage('exchange', 'CalendarAvailabilityPage'),
    settingsPage('free-time', 'FreeTimePage'),
    settingsPage('wayfinding', 'WayfindingPage', 'mobile.page-title.way-finding'),
    settingsPage('about', 'AboutPage'),
    { path: 'map', name: `${root}.map`, redirect: { name: `${root}.index` } },
    settingsPage('delegates', 'DelegatesPage'),
    list(
      'contacts',
      { index: 'mobile.page-title.contacts', new: 'mobile.page-title.contact-new' },
      {
        index: page('ContactsPage'),
        new: page('ContactEditPage'),
      },
    ),
    {
      path: 'contact/:contact_id',
      name: `${root}.contact`,
      component: page('ContactEditPage'),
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
