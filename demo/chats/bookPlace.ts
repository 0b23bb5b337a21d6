/*
 * Builds the statechart that the client runs to book a desk or a room. Each question is a pair of
 * states: a message made by `says`, which moves on to a question made by `asks`, which stores the
 * answer and names the next message. Both kinds share the day, people, building, match and
 * confirmation steps; a room adds a choice of rooms before the match and extra fields after it.
 * After the booking the chat asks for feedback if that is required, and then ends.
 */
import type { ChatOption } from '@/core/records/chat'
import { answer, asks, offer, says, type ChartState } from './chart'

/**
 * The server also uses these ids to find the form whose resource types it searches for, so they
 * must match ids in `forms`.
 */
export const FORM_IDS = { desk: 1, room: 2 }

/**
 * Returns code as text for the client to run. The number of days is filled in when the chart is
 * built, but the date is computed when the code runs, so a chart built days ago still offers the
 * right day. The result is midnight in the time zone of the client.
 */
const workday = (days: number) => `
const day = fns.date.addDay(new Date(), ${days})
day.setHours(0, 0, 0, 0)
fns.runtime.exec(day.toISOString())`

/**
 * Sits between the building and the match. "Any room" stores an empty list, which the server reads
 * as no restriction, and `which` leads back to the shared `matchText`.
 */
const whichRoom = {
  whichText: says('Do you have a room in mind?', 'which', 'rooms'),
  which: asks('rooms', 'roomsArray', 'matchText', [
    { widget: 'roomSuggestions', code: offer('rooms'), optionDataKey: 'suggestedRooms' },
    {
      widget: 'roomSelector',
      textString: 'Choose several',
      optionDataKeys: ['suggestedRooms'],
    },
    answer('Any room', []),
  ]),
}

/**
 * Sits between the match and the confirmation. "Nothing to add" stores an empty object, so that
 * the question counts as answered.
 */
const roomDetails = {
  questionsText: says('Any visitors, or a cost centre?', 'questions', 'fields'),
  questions: asks('fields', 'customFields', 'sure', [
    { widget: 'customFields', textString: 'Add details', formId: FORM_IDS.room },
    answer('Nothing to add', {}),
  ]),
}

/** The statechart of the chat that books a desk or a room. */
export function bookPlace(kind: 'desk' | 'room') {
  // 1 is added to the current day, whatever weekday follows.
  const tomorrow: ChatOption = {
    widget: 'computedValue',
    textString: 'Tomorrow',
    code: workday(1),
  }
  // The room states are spread in for rooms only; for a desk the spread value is false and adds
  // nothing. The targets that depend on `kind` must follow the same condition, or a desk chat
  // would lead to a state that doesn't exist. The server reads the answers by their context names,
  // such as `dateRange`, `people`, `buildings` and `rooms`, so renaming one here means changing
  // `chatEndpoints` too.
  const states: Record<string, ChartState> = {
    // Shows that a chart can start with an invisible state.
    start: { always: { target: 'hello' } },
    hello: says(`Hello! I’ll find a ${kind} for you.`, 'whenText', 'dateRange'),
    whenText: says('Which day?', 'when', 'dateRange'),
    when: asks(
      'dateRange',
      'dateRangeWeek',
      'whoText',
      [
        tomorrow,
        { widget: 'dateSelector', textString: 'Another day' },
        { widget: 'weekSelector', textString: 'Any day of a week' },
      ],
      { target: 'bot' },
    ),
    whoText: says('Who do you want to be near?', 'who', 'people'),
    who: asks('people', 'contactsAndGroups', 'whereText', [
      { widget: 'peopleSuggestions', code: offer('people'), optionDataKey: 'suggestedPeople' },
      {
        widget: 'peopleSelector',
        textString: 'Find somebody else',
        optionDataKeys: ['suggestedPeople'],
      },
      answer('Anyone', { userids: [], collabgroups: [] }),
    ]),
    whereText: says('Which building suits you?', 'where', 'buildings'),
    where: asks('buildings', 'locationsArray', kind === 'room' ? 'whichText' : 'matchText', [
      {
        widget: 'buildingSuggestions',
        code: offer('buildings'),
        optionDataKey: 'suggestedBuildings',
      },
      {
        widget: 'buildingSelector',
        textString: 'Find another building',
        optionDataKeys: ['suggestedBuildings'],
      },
      answer('Anywhere', []),
    ]),
    ...(kind === 'room' && whichRoom),
    matchText: says('Let’s see what is free.', 'match', 'suggestion'),
    match: asks('suggestion', 'reservationSuggestion', kind === 'room' ? 'questionsText' : 'sure', [
      { widget: 'reservationSuggestions', code: offer('suggestions') },
      { widget: 'rewind', textString: 'Start again', target: 'when' },
    ]),
    ...(kind === 'room' && roomDetails),
    sure: {
      ...asks(
        'confirm',
        'confirm',
        'bookingText',
        [answer('Book it', true), { widget: 'rewind', textString: 'Start again', target: 'when' }],
        { optionsString: 'Shall I book it?' },
      ),
      entry: 'endFastForward',
    },
    bookingText: says(`I’m booking your ${kind}.`, 'booking', 'reservation'),
    booking: {
      ...asks(
        'reservation',
        'reservationConfirmation',
        'asking',
        [
          {
            widget: 'reservationConfirmation',
            baseContextProperty: 'suggestion',
            fieldsContextProperty: 'fields',
          },
        ],
        { contextBucket: 'result', actionType: 'reservationConfirmation' },
      ),
    },
    // The server decides whether to ask for feedback.
    asking: {
      invoke: {
        src: 'checkFeedback',
        onDone: [
          { target: 'ratingText', cond: 'isFeedbackRequired', actions: 'setFeedbackRequired' },
          { target: 'bye' },
        ],
        onError: { target: 'bye' },
      },
    },
    ratingText: { ...says('How did I do?', 'rating', 'rating') },
    rating: asks('rating', 'rating', 'comment', [{ widget: 'rating' }], {
      contextBucket: 'chat_feedback',
    }),
    comment: asks(
      'comment',
      'text',
      'bye',
      [{ widget: 'textArea', placeholder: 'Tell us a little more', rows: 3, buttonText: 'Send' }],
      { contextBucket: 'chat_feedback', preserveOnRewind: true },
    ),
    bye: {
      meta: { widget: 'textMessage', target: 'bot', textString: 'See you there!' },
      entry: ['syncContext', 'endChat'],
      type: 'final',
    },
  }
  // `says` has no parameter for further meta, so these are added afterwards. The bucket is the one
  // that the rating and the comment use. The fallback object is there for the type, as a lookup in
  // a record may be undefined.
  Object.assign(states.ratingText?.meta ?? {}, { isFeedback: true, contextBucket: 'chat_feedback' })
  return {
    initial: 'start',
    meta: { bestMatchPath: 'webapi/reporting/do/chatbestmatch' },
    // Accepting the best match fills in the answers and skips to the confirmation.
    on: { SUGGEST: { actions: ['setFullContext', 'sendSkip'] } },
    states,
  }
}
