/** Where the chat assistant is offered. */
export interface ChatHooks {
  chats: ChatHook[]
}

export interface ChatHook {
  chatid: string
  triggers: string[]
  forms: number[]
}
