import type { FieldDefinition, ReservationRecord } from './reservations/reservation'

/** One answer, result or error that a chat keeps. Null stands for none yet. */
export interface ContextEntry {
  dataType?: string
  value?: unknown
}

export type ContextBucket = 'chat_answers' | 'chat_feedback' | 'result'
type Entries = Record<string, ContextEntry>

/** What the server keeps of one conversation. */
export interface StoredChat extends Record<ContextBucket, Entries> {
  chatid: string
  instanceid: string
  /** What the conversation is about, when it was opened from another one. */
  related_reservation: unknown
}

export interface ChatContext extends StoredChat {
  /** With 1, some answers are no longer wanted. */
  status?: number
  /** Whether to ask what people think of the chat; null until the server was asked. */
  feedback_required: boolean | null
}

/** What a step of a chat is: how it is drawn, and where its answer goes. All of it is optional. */
export interface ChatStepMeta {
  widget?: string
  /** "bot" for what the assistant says or advises. */
  target?: string
  contextProperty?: string
  contextBucket?: ContextBucket
  dataType?: string
  errorProperty?: string
  actionType?: string
  /** Who comes back to it finds the former answer. */
  preserveOnRewind?: boolean
  /** Its answer is dropped from chats of status 1. */
  eject?: boolean
  isFeedback?: boolean
  /** How long the assistant seems to think before its text appears, in milliseconds. */
  fakeDelay?: number
  textString?: string
  textKey?: string
  options?: ChatOption[]
  optionsString?: string
  optionsKey?: string
  dateRangeProperty?: string
  code?: string
}

/** One way to answer a step. Which of its members count is up to its widget. */
export interface ChatOption {
  widget: string
  textString?: string
  textKey?: string
  optionsString?: string
  optionsKey?: string
  /** A script whose result the widget shows. */
  code?: string
  /** The name under which other options of the step find that result. */
  optionDataKey?: string
  optionDataKeys?: string[]
  value?: unknown
  event?: string
  target?: string
  chatId?: string
  formId?: number
  baseContextBucket?: ContextBucket
  baseContextProperty?: string
  fieldsContextProperty?: string
  label?: string
  placeholder?: string
  rows?: number
  buttonText?: string
}

/** A state of the chart that administrators have written, as far as the client looks into it. */
export interface ChatChartState {
  meta?: ChatStepMeta
  entry?: unknown
  exit?: unknown
  on?: Record<string, unknown>
  states?: Record<string, ChatChartState>
}

/** A statechart in the form of XState 4. */
export interface ChatChart extends ChatChartState {
  initial?: string
  meta?: ChatStepMeta & { bestMatchPath?: string }
  states: Record<string, ChatChartState>
  predictableActionArguments?: boolean
}

export interface ChatDefinition {
  chatid: string
  instanceid: string
  /** The chart as JSON. */
  statechart?: string
}

/** A ready-made reservation that fits what was answered. */
export interface ChatSuggestion {
  /** The higher, the better. */
  w: number
  nearby?: { userid: number; locationid: number }[]
  /** Its dates are the clock's in its zone. */
  reservationsuggestion: ReservationRecord<string> & { reservationid?: string | number | null }
}

/** A question of a booking form. Without a name of its own, its answer isn't kept. */
export interface ChatFormField extends Omit<FieldDefinition, 'fieldname'> {
  fieldname?: string
  displayorder?: number
}
