import type { ChatChartState, ChatOption, ChatStepMeta } from '@/core/records/chat'

/** An XState 4 state, including properties that the client's type leaves out. */
export interface ChartState extends ChatChartState {
  [member: string]: unknown
}

/** The bot's message before a question. Skipped if that is answered or a match is accepted. */
export function says(text: string, next: string, about?: string): ChartState {
  return {
    meta: {
      widget: 'textMessage',
      target: 'bot',
      textString: text,
      fakeDelay: 500,
      ...(about && { contextProperty: about }),
    },
    entry: 'sendNext',
    on: {
      NEXT: { target: next },
      SKIP: [
        { target: next, cond: 'isSuggesting' },
        { target: next, cond: 'hasContextSet' },
      ],
    },
  }
}

/** A question whose answer is stored in `contextProperty`. */
export function asks(
  contextProperty: string,
  dataType: string,
  next: string,
  options: ChatOption[],
  meta: ChatStepMeta = {},
): ChartState {
  return {
    meta: {
      widget: 'options',
      actionType: 'userInput',
      contextProperty,
      dataType,
      errorProperty: `${contextProperty}Error`,
      options,
      ...meta,
    },
    exit: 'syncContext',
    on: {
      NEXT: { target: next, actions: ['setContext', 'resetError'] },
      SKIP: { target: next, cond: 'hasContextSet' },
      FORCE_SKIP: { target: next },
      FAIL: { actions: 'setError' },
    },
  }
}

export function answer(textString: string, value: unknown): ChatOption {
  return { widget: 'staticValue', textString, value }
}

/** Code that asks the server what to offer. */
export function offer(kind: string) {
  return `
const url = '/webapi/reporting/do/chatoffers'
const body = JSON.stringify({ kind: '${kind}', instanceid: context.instanceid })
fns.runtime.exec(await fns.network.request(url, { method: 'POST', body }))`
}
