/** Where the chat assistant is offered. */
export interface ChatHooks {
  chats: { chatid: string; triggers: string[]; forms: number[] }[]
}
