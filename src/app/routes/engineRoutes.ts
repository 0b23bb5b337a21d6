import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'
import { page } from './page'

type Page = NonNullable<RouteRecordRaw['component']>

const pages: Record<string, Page> = {
  'home-page': page('HomePage'),
  'auto-book-desks': page('AutoBookResults'),
  'work-preference': page('WorkPreferencePage'),
  'location-preference': page('LocationPreferencePage'),
  debug: page('DeveloperPage'),
}

const ChatWindow = page('ChatWindow')

/** What the address says of a chat. "new" stands for one that the server has yet to begin. */
function chatProps({ params: { chat_id, instance_id } }: RouteLocationNormalized) {
  return {
    chatId: String(chat_id),
    instanceId: instance_id === 'new' ? null : String(instance_id),
  }
}

/**
 * The engine's pages, the same at each place where it is mounted. They take the place of the page
 * there, except for chats, which open over it. `useEngineRoute` leads from one to another.
 */
export function engineRoutes(
  mount: string,
  path: string,
  over: { name: string; page: Page },
): RouteRecordRaw[] {
  return [
    {
      path,
      name: mount,
      redirect: ({ query }) => ({ name: `${mount}.home-page`, query }),
    },
    ...Object.entries(pages).map(([name, component]) => ({
      path: `${path}/${name}`,
      name: `${mount}.${name}`,
      component,
      meta: { mount },
    })),
    {
      path: `${path}/bot/:chat_id`,
      name: `${mount}.chat`,
      redirect: ({ params: { chat_id }, query }) => ({
        name: `${mount}.chat.instance`,
        params: { chat_id, instance_id: 'new' },
        query,
      }),
    },
    {
      path: `${path}/bot/:chat_id/:instance_id`,
      name: `${mount}.chat.instance`,
      components: { default: over.page, chat: ChatWindow },
      props: { default: false, chat: chatProps },
      meta: { mount, chatOver: over.name },
    },
  ]
}
