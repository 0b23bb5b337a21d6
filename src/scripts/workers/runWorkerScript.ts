import type { ChatBridge } from './chatBridge'
import { fetchForScript } from './fetchForScript'
import { startWorker } from './startWorker'
import { userProfileBridge } from './userProfileBridge'
import { workerFrame } from './workerFrame'

interface WorkerScript {
  code: string
  /** Values that the script gets as constants. They are serialised as JSON. */
  values?: Record<string, unknown>
  chat: ChatBridge
  signal: AbortSignal
}

/** What a script can send, mostly through the helper module. */
type Message =
  | { type: 'resolve'; value: unknown }
  | { type: 'reject'; value: string }
  | { type: 'getUserProfileValue' | 'getFullUserProfileValue'; uid: number; key: string }
  | { type: 'setUserProfileValue'; uid: number; key: string; value: unknown }
  | { type: 'requestLaunchPromise'; uid: number; chatId: string; instanceId?: string }
  | { type: 'forceLaunchPromise'; uid: number; chatId: string; instanceId?: string; force?: string }
  | { type: 'fetch'; uid: number; url: string; data?: RequestInit | null }

/**
 * Runs a script in a worker that reaches the page by messages only. Resolves with what the script
 * passes to `exec`, and rejects with what it passes to `execFail` or throws.
 */
export function runWorkerScript({ code, values = {}, chat, signal }: WorkerScript) {
  return startWorker<unknown>(workerFrame(code, values), 'module', signal, (step) => {
    const { worker, resolve, reject, post, ended } = step

    async function answer(message: Message | null) {
      switch (message?.type) {
        case 'resolve':
          return resolve(message.value)
        case 'reject':
          return reject(parse(message.value))
        case 'getUserProfileValue': {
          const { uid, key } = message
          const value = userProfileBridge.getValue(key)
          return post({ type: 'getUserProfileValueResponse', uid, key, value })
        }
        case 'setUserProfileValue': {
          const { uid, key } = message
          userProfileBridge.setKey(key, message.value)
          return post({ type: 'setUserProfileValueResponse', uid, key })
        }
        case 'getFullUserProfileValue': {
          const { uid, key } = message
          const value = userProfileBridge.getFullProfileValue(key)
          return post({ type: 'getFullUserProfileValueResponse', uid, key, value })
        }
        case 'requestLaunchPromise': {
          const { uid, chatId, instanceId } = message
          const launched = await chat.requestLaunchPromise(ended, chatId, instanceId)
          return post({ type: 'requestLaunchPromiseResponse', uid, chatId, ...launched })
        }
        case 'forceLaunchPromise': {
          const { uid, chatId, instanceId, force } = message
          const launched = await chat.forceLaunchPromise(ended, chatId, instanceId, force)
          const value = 'error' in launched ? launched.error : launched.value
          return post({ type: 'forceLaunchPromiseResponse', uid, chatId, value })
        }
        case 'fetch': {
          const buffer = await fetchForScript(message.url, message.data, ended)
          return post({ type: 'fetch', uid: message.uid, buffer }, [buffer])
        }
        default:
          console.log('message', message)
      }
    }

    worker.addEventListener('message', ({ data }) => void answer(data).catch(reject))
    post({ base_url: location.href })
  })
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
