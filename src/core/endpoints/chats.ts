import type {
  ChatContext,
  ChatDefinition,
  ChatFormField,
  ChatSuggestion,
  StoredChat,
} from '../records/chat'
import { host } from '../host'
import { CONTEXT_VALUES, HTTP_HEADERS, HTTP_METHODS, request } from '../server/transport'

/** These calls carry neither the client's version nor the person one acts for. */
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
  const path = ['webapi/chat/definition', chatId, instanceId].filter(Boolean)
  return request<ChatDefinition>(path.map(encodeOnce).join('/'), options('GET'))
}

export function getChatContext(instanceId: string) {
  return request<Partial<ChatContext>>(
    `webapi/chat/context/${encodeURIComponent(instanceId)}`,
    options('GET'),
  )
}

export function setChatContext(chat: StoredChat) {
  return request<unknown>('webapi/chat/updatecontext', { ...options('POST', chat), isChange: true })
}

export function checkChatFeedback(instanceId: string) {
  return request<{ feedback_required: boolean }>(
    `webapi/chat/showfeedback/${encodeURIComponent(instanceId)}`,
    options('GET'),
  )
}

/** Ready-made reservations that fit the answers. The chat's definition names the path. */
export function getChatReservationSuggestions(instanceid: string, path: string) {
  return request<{ suggestions?: ChatSuggestion[] }>(path, options('POST', { instanceid }))
}

/** The answers that somebody would have given who ends up with a suggestion. */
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

function encodeOnce(part: string | null | undefined, index: number) {
  return index ? encodeURIComponent(part ?? '') : part
}
