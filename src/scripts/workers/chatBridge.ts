import { isNavigationFailure, NavigationFailureType, type Router } from 'vue-router'
import { chatPageOf } from '@/core/chatPages'
import { createGuid } from '@/core/text/createGuid'

interface LaunchRecord {
  message: string
  status: 'completed'
  instanceId: string
}

/** Why no chat was opened. The script can pass `force` to `forceLaunchPromise`. */
interface Refusal {
  code: number
  force?: string
  status?: 'pending'
}

type LaunchAnswer = { value: LaunchRecord | null } | { error: Refusal }

/** Handles a worker script's requests to open a chat. */
export interface ChatBridge {
  requestLaunchPromise: Launch<[chatId: string, instanceId?: string]>
  forceLaunchPromise: Launch<[chatId: string, instanceId?: string, force?: string]>
}
/** `ended` aborts when the script has ended and the result is no longer needed. */
type Launch<Given extends unknown[]> = (
  ended: AbortSignal,
  ...given: Given
) => Promise<LaunchAnswer>

/** The same names and values as in the scripts' helper module, `helpers.js`. */
const CHAT_REJECTION_CODES = {
  UNKNOWN: 0,
  ROUTE_NOT_SUPPORTED: 1,
  ALREADY_IN_CHAT: 2,
  NO_INSTANCE_ID: 3,
} as const

/** For scripts that run inside a chat: they can't open another one. */
export const refusingChatBridge: ChatBridge = {
  requestLaunchPromise: async () => ({ error: { code: CHAT_REJECTION_CODES.ALREADY_IN_CHAT } }),
  forceLaunchPromise: async () => ({ value: null }),
}

const CHAT = '.chat.chat'
const INSTANCE = `${CHAT}.instance`

/** How long a chat that was forced open may take to begin, in milliseconds. */
const FORCED_CHAT_PATIENCE = 2000

/** Lets one worker open chats. `onLaunch` is called for each that has opened. */
export function chatBridge(router: Router, onLaunch: () => void): ChatBridge {
  /** Sent with a refusal; a forced launch must present it. */
  const forceToken = createGuid()

  function currentName() {
    return String(router.currentRoute.value.name ?? '')
  }

  async function launch(
    page: string,
    chat_id: string,
    instance_id: string | undefined,
    ended: AbortSignal,
  ): Promise<LaunchAnswer> {
    const stopped = new AbortController()
    try {
      const instance = instance_id || nextInstance(AbortSignal.any([ended, stopped.signal]))
      const failure = await router.push({
        name: page + (instance_id ? INSTANCE : CHAT),
        params: { chat_id, ...(instance_id && { instance_id }) },
        query: router.currentRoute.value.query,
      })
      if (failure && !isNavigationFailure(failure, NavigationFailureType.duplicated)) throw failure
      const instanceId = await instance
      onLaunch()
      return { value: { message: 'Transitioning to chat route', status: 'completed', instanceId } }
    } catch (error) {
      console.warn(`The chat “${chat_id}” did not open`, error)
      return { error: { code: CHAT_REJECTION_CODES.UNKNOWN } }
    } finally {
      stopped.abort()
    }
  }

  /** Resolves with a new chat's instance id, once the chat page has put it in the URL. */
  function nextInstance(signal: AbortSignal) {
    const instance = new Promise<string>((resolve, reject) => {
      const stop = router.afterEach(({ params: { instance_id } }, _from, failure) => {
        if (!failure && instance_id && instance_id !== 'new') resolve(String(instance_id))
      })
      signal.addEventListener('abort', () => {
        stop()
        reject(signal.reason)
      })
    })
    // Avoid an unhandled rejection: if the navigation fails, this is never awaited.
    instance.catch(() => {})
    return instance
  }

  return {
    async requestLaunchPromise(ended, chatId, instanceId) {
      if (!chatId) return { error: { code: CHAT_REJECTION_CODES.NO_INSTANCE_ID } }
      const name = currentName()
      const isInChat = name.includes(instanceId ? INSTANCE : CHAT)
      const page = chatPageOf(name)
      if (page && !isInChat) return launch(page, chatId, instanceId, ended)
      const { ALREADY_IN_CHAT, ROUTE_NOT_SUPPORTED } = CHAT_REJECTION_CODES
      const code = isInChat ? ALREADY_IN_CHAT : ROUTE_NOT_SUPPORTED
      return { error: { code, force: forceToken, status: 'pending' } }
    },

    async forceLaunchPromise(ended, chatId, instanceId, force) {
      if (!chatId) return { error: { code: CHAT_REJECTION_CODES.NO_INSTANCE_ID } }
      if (force !== forceToken) return { error: { code: CHAT_REJECTION_CODES.UNKNOWN } }
      const [page = '', chat] = currentName().split(CHAT)
      const isInChat = chat !== undefined
      const patience = AbortSignal.any([ended, AbortSignal.timeout(FORCED_CHAT_PATIENCE)])
      return launch(isInChat ? page : 'authenticated.agenda', chatId, instanceId, patience)
    },
  }
}
