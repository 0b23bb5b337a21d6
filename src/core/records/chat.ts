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
  /** The reservation of the chat that this one was opened from, if any. */
  related_reservation: unknown
}

export interface ChatContext extends StoredChat {
  /** With status 1, the stored answers of steps marked `eject` are dropped. */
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
  /** Keeps the step's answer when the user goes back to it. */
  preserveOnRewind?: boolean
  /** Its answer is dropped from chats of status 1. */
  eject?: boolean
  isFeedback?: boolean
  /** Milliseconds of simulated thinking before the assistant's text appears. */
  fakeDelay?: number
  textString?: string
  textKey?: string
  options?: ChatOption[]
  optionsString?: string
  optionsKey?: string
  dateRangeProperty?: string
  code?: string
}

/** One way to answer a step. Its widget decides which fields are used. */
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

/** The fields that the client reads from a state of an administrator's statechart. */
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
  /** Its dates are wall-clock times in its own zone. */
  reservationsuggestion: ReservationRecord<string> & { reservationid?: string | number | null }
}

/** A question of a booking form. Without a `fieldname`, its answer isn't stored. */
export interface ChatFormField extends Omit<FieldDefinition, 'fieldname'> {
  fieldname?: string
  displayorder?: number
}
