import { answer, asks, offer, says, type ChartState } from './chart'

/** The chat that collects feedback on the workplace. */
export const feedback = {
  initial: 'aboutText',
  states: {
    aboutText: says('What is it about?', 'about', 'about'),
    about: asks('about', 'text', 'durationText', [
      answer('Something is broken', 'Something is broken'),
      answer('Something is missing', 'Something is missing'),
      answer('I like it here', 'I like it here'),
    ]),
    durationText: says('How much time has it cost you?', 'duration', 'duration'),
    duration: asks('duration', 'durationMinutes', 'places', [
      answer('None', 0),
      answer('A quarter of an hour', 15),
      answer('An hour', 60),
    ]),
    places: asks(
      'places',
      'roomsArray',
      'words',
      [
        { widget: 'locationMultiSelect', code: offer('places') },
        { widget: 'roomSelector', textString: 'Find another place' },
        answer('No particular place', []),
      ],
      { optionsString: 'Where was it?' },
    ),
    words: {
      ...asks(
        'words',
        'text',
        'stars',
        [{ widget: 'textArea', label: 'In your own words', placeholder: 'What happened?' }],
        { preserveOnRewind: true },
      ),
      always: { target: 'stars', cond: 'hasContextSet' },
    },
    stars: asks('stars', 'rating', 'bye', [{ widget: 'rating' }], {
      optionsString: 'And all in all?',
    }),
    bye: {
      meta: { widget: 'textMessage', target: 'bot', textString: 'Thank you. We read all of it.' },
      entry: 'syncContext',
      type: 'final',
    },
  } as Record<string, ChartState>,
}
