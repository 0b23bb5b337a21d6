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

/** A chat's props from the URL. The instance id "new" means the server hasn't started it yet. */
function chatProps({ params: { chat_id, instance_id } }: RouteLocationNormalized) {
  return {
    chatId: String(chat_id),
    instanceId: instance_id === 'new' ? null : String(instance_id),
  }
}

/**
 * The engine's routes, the same under every mount point. Its pages replace the host page, while
 * chats open over it. `useEngineRoute` navigates between them.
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
