import { asks, offer, says, type ChartState } from './chart'

/** The chat that asks for a booking and offers links to change it. */
export const changeBooking = {
  initial: 'whichText',
  states: {
    whichText: says('Which booking is it about?', 'which', 'occurrence'),
    which: {
      ...asks('occurrence', 'reservationOccurrences', 'looking', [
        { widget: 'reservationOccurrences', code: offer('occurrences') },
      ]),
      on: {
        NEXT: { target: 'looking', actions: ['setContext', 'resetError'] },
        SKIP: { target: 'looking', cond: 'hasContextSet' },
        FORCE_SKIP: { target: 'none' },
        FAIL: { actions: 'setError' },
      },
    },
    // Unanswered questions aren't kept in the log, so this shows only while it is the current step.
    none: {
      meta: {
        widget: 'options',
        actionType: 'userInput',
        optionsString: 'You have no bookings that you could change.',
        options: [{ widget: 'eventSender', textKey: 'common.close', event: 'CLOSE_CHAT' }],
      },
    },
    // Simulates a short wait, using nested states.
    looking: {
      initial: 'thinking',
      states: {
        thinking: { after: { 600: { target: 'ready' } } },
        ready: { type: 'final' },
      },
      // `sendNext` can also run on the transition into a message, instead of on its entry.
      onDone: { target: 'wayText', actions: 'sendNext' },
    },
    wayText: { ...says('Here is where you can change it.', 'way'), entry: [] },
    way: {
      meta: {
        widget: 'options',
        options: [
          { widget: 'navigate', code: offer('links') },
          {
            widget: 'dynamicOptions',
            code: `fns.runtime.exec([
              { widget: DYNAMIC_OPTIONS_WIDGET_TYPES.CHAT_LINK, chatId: 'find-a-desk' },
              { widget: DYNAMIC_OPTIONS_WIDGET_TYPES.STATIC_VALUE, textKey: 'common.done', value: true },
            ])`,
          },
        ],
      },
      on: { NEXT: { target: 'bye' } },
    },
    bye: {
      meta: { widget: 'textMessage', target: 'bot', textString: 'Until next time.' },
      type: 'final',
    },
  } as Record<string, ChartState>,
}
