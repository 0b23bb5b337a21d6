import type {
  ChatContext,
  ChatDefinition,
  ChatFormField,
  ChatSuggestion,
  StoredChat,
} from '../records/chat'
import { host } from '../host'
import { HOSTDOMAIN } from '../server/hostDomain'
import {
  CONTEXT_VALUES,
  HTTP_HEADERS,
  HTTP_METHODS,
  request,
  send,
  type ServerError,
} from '../server/transport'

/** Chat requests send neither the version header nor the delegate header. */
function options(method: keyof typeof HTTP_METHODS, body?: object) {
  return {
    method,
    headers: {
      [HTTP_HEADERS.CONTENT_TYPE]: HTTP_HEADERS.APPLICATION_JSON,
      [HTTP_HEADERS.AUTH_TOKEN]: host().authkit().token,
      [HTTP_HEADERS.ORVANTA]: CONTEXT_VALUES.VX3_PUBLIC,
    },
    body: body && JSON.stringify(body),
  }
}

/** Without an instance, the server begins a new conversation. */
export function getChatDefinition(chatId?: string, instanceId?: string | null) {
  return readByIds<ChatDefinition>('webapi/chat/definition', chatId, instanceId)
}

export function getChatContext(instanceId: string) {
  return readByIds<Partial<ChatContext>>('webapi/chat/context', instanceId)
}

export function setChatContext(chat: StoredChat) {
  return request<unknown>('webapi/chat/updatecontext', {
    ...options('POST', chat),
    isChange: true,
    acceptsText: true,
  })
}

export function checkChatFeedback(instanceId: string) {
  return readByIds<{ feedback_required: boolean }>('webapi/chat/showfeedback', instanceId)
}

/** Ready-made reservations that fit the answers. The chat's definition names the path. */
export function getChatReservationSuggestions(instanceid: string, path: string) {
  return send<{ suggestions?: ChatSuggestion[] }>(
    belowServer(path),
    options('POST', { instanceid }),
  )
}

/** The chat answers that correspond to a suggestion. */
export function getChatSuggestionContext(instanceid: string, suggestion: ChatSuggestion) {
  return request<Partial<ChatContext>>(
    'webapi/reporting/do/chatsuggestioncontext',
    options('POST', { suggestion, instanceid }),
  )
}

/** The questions of a booking form. */
export function getChatFormFields(formId?: number) {
  return request<{ fields?: ChatFormField[] }>(
    'webapi/reporting/do/getchatformfields',
    options('POST', { formId }),
  )
}

/** Appends the ids to the path, escaped: they come from links and are untrusted. */
async function readByIds<Answer>(path: string, ...ids: (string | null | undefined)[]) {
  const segments = ids.flatMap((id) => (id ? encodeURIComponent(id) : []))
  // Browsers resolve these two even when they are escaped, so the call would leave its path.
  if (segments.some((id) => id === '.' || id === '..')) throw { status: 404 } satisfies ServerError
  return request<Answer>([path, ...segments].join('/'), options('GET'))
}

/**
 * Keeps the URL on our server, since the request carries the login token: an absolute URL, ".." or
 * "//" in `path` must not lead elsewhere.
 */
function belowServer(path: string) {
  const { pathname, search } = new URL(`http://localhost/${path}`)
  return `${HOSTDOMAIN.value ?? ''}/${pathname.replace(/^\/+/, '')}${search}`
}
