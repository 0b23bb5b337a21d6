/*
 * Mounts a small routed application with a page, a chat view beside it and a modal root, signs in
 * to the demo, and navigates to a new conversation. The demo server comes first because signing in
 * and loading the settings need its answers, and both are done before the chat window opens.
 */
import { h } from 'vue'
import { RouterView } from 'vue-router'
import { go } from '@/core/navigation'
import { serveDemo, show } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import ChatWindow from './ChatWindow.vue'

const under = { render: () => h('main', 'Agenda') }

/** For tests: a chat over a page, as the application opens it. */
export async function openChat(chat_id = 'feedback') {
  await serveDemo()
  const shown = await show(
    { render: () => [h(RouterView), h(RouterView, { name: 'chat' }), h(ModalRoot)] },
    {},
    {},
    [
      { path: '/', name: 'agenda', component: under },
      {
        path: '/bot/:chat_id/:instance_id',
        name: 'agenda.chat.instance',
        components: { default: under, chat: ChatWindow },
        props: {
          // The path segment "new" becomes a null instance id; any other segment, such as "12", is
          // passed on as a string.
          chat: ({ params }) => ({
            chatId: params.chat_id,
            instanceId: params.instance_id === 'new' ? null : params.instance_id,
          }),
        },
        meta: { chatOver: 'agenda' },
      },
    ],
  )
  await signInToDemo()
  await useSettingsStore().initSettings()
  // The redirect replaces this navigation, so waiting for it without a catch would fail the
  // calling test.
  await go({ name: 'agenda.chat.instance', params: { chat_id, instance_id: 'new' } }).catch(
    // Rejects when the chat redirects to its new instance id.
    () => {},
  )
  return shown
}
