/*
 * Holds the administrators' rules, whose `code` is script text that is only passed on here, and
 * turns them into the records that the client loads. Rules name their places in words; `listRules`
 * looks those names up in the given places and replaces them with ids. A rule's own id is its
 * position in the list plus one, worked out in the same way by `ruleId` and `listRules`, so that
 * the layers can point at a rule by its name. Inserting or moving a rule therefore changes the ids
 * of those after it, and renaming one means changing the `ruleId` calls in `layers.ts`.
 */
import { RULE_TYPES } from '@/core/codes'
import type { Rule } from '@/core/records/administratorScript'
import type { Places } from '../places/places'

/** Each rule has a narrow, recognisable trigger, so that ordinary bookings go through. */
const rules: (Omit<Rule, 'id' | 'locations'> & { places?: string[] })[] = [
  {
    name: 'No parties in the Lighthouse',
    ruletype: RULE_TYPES.SAVE,
    places: ['Lighthouse'],
    message:
      'People work next door to the Lighthouse. The Conference Hall is glad to host your party.',
    code: `
      exec(/party/i.test(reservation.get('subject')));
    `,
  },
  {
    name: 'One visit a day to the Wellbeing room',
    ruletype: RULE_TYPES.SAVE,
    places: ['Wellbeing room'],
    code: `
      var day = df.date(reservation.startDate());
      reservationVM.fn.getReservationsBetweenDates(day, df.addDays(day, 1), ruleLocations, function (rows) {
        var mine = rows.filter(function (row) {
          return row.id !== reservation.id && row.getHosts().some(function (host) {
            return host.userid === vx3.loginService.userid;
          });
        });
        if (mine.length === 0) return exec();
        exec(kendo.format('You already have the Wellbeing room at {0}. Please leave it to others for the rest of the day.',
          df.format(mine[0].startDate(), timeFormat())));
      }).fail(function () { exec('We couldn’t check whether you were there today. Please try again.'); });
    `,
  },
  {
    name: 'Lunch without food',
    ruletype: RULE_TYPES.SAVE,
    optional: true,
    message: 'Nobody has ordered catering for this lunch. Book it anyway?',
    code: `
      var catering = 2;
      exec(/lunch/i.test(reservation.get('subject')) && reservation.hasService(catering) < 0);
    `,
  },
  {
    name: 'Interviews are confidential',
    ruletype: RULE_TYPES.INLINE,
    code: `
      if (/^interview/i.test(reservation.get('subject'))) {
        reservation.addCategory('Confidential');
        if (reservation.duration() < 45) reservation.duration(45);
      }
      exec(false);
    `,
  },
  {
    name: 'The halls are for long events',
    ruletype: RULE_TYPES.INLINE,
    places: ['Conference Hall West', 'Conference Hall East', 'Conference Hall'],
    message: 'The reception needs half an hour to open a hall. Please choose a smaller room.',
    code: 'exec(reservation.duration() <= 30);',
  },
  {
    // The first free desk of the Quiet zone, so desk suggestions have to skip it.
    name: 'Desk 4.111 waits for its new lamp',
    ruletype: RULE_TYPES.INLINE,
    places: ['4.111'],
    message: 'This desk has no light at present. The others in the Quiet zone do.',
    code: 'exec(true);',
  },
  {
    name: 'Guests are on their way',
    ruletype: RULE_TYPES.DELETE,
    categories: [2],
    optional: true,
    message: 'Guests from outside are invited. Delete the meeting anyway?',
    code: 'exec(true);',
  },
  {
    name: 'Before you drive',
    ruletype: RULE_TYPES.CHECKIN,
    places: ['Electric hatchback'],
    optional: true,
    message: 'Is the charging cable in the boot?',
    code: 'exec(true);',
  },
  {
    name: 'Fresh paint',
    ruletype: RULE_TYPES.CHECKIN,
    places: ['Compass'],
    optional: true,
    message: 'The walls are freshly painted. Stay all the same?',
    code: 'exec(true);',
  },
  {
    name: 'Confidential meetings stand out',
    ruletype: RULE_TYPES.DISPLAY,
    categories: [3],
    code: `
      reservationCard.bgcolor = '#F6CFC8';
      reservationCard.color = '#4A1A12';
      reservationCard.line1 = 'Confidential: ' + reservationCard.line1;
      exec();
    `,
  },
  {
    // Only the chat books with the subject "At my desk".
    name: 'The assistant leaves the project bay alone',
    ruletype: RULE_TYPES.SAVE,
    places: ['2.104'],
    message: 'This desk belongs to a project. Please choose another one.',
    code: `exec(reservation.get('subject') === 'At my desk');`,
  },
]

/**
 * Lets `layers.ts` refer to a rule without a hard-coded number. It has to count in the same way as
 * `id` in `listRules`. If two rules had the same name, the first would be found.
 */
export function ruleId(name: string) {
  // 'The halls are for long events' is at index 4 and so has id 5. An unknown name gives -1 + 1 =
  // 0, which is no rule's id because they start at 1.
  return rules.findIndex((rule) => rule.name === name) + 1
}

/** The administrators' rules for reservations and their cards, with place names resolved to ids. */
export function listRules(places: Places): Rule[] {
  // `flatMap` lets a rule drop out by returning an empty array. `index` still counts the full
  // list, so a dropped rule doesn't renumber the others and the ids keep matching `ruleId`. Taking
  // `places` out under another name keeps the words out of the finished record.
  return rules.flatMap(({ places: names, ...rule }, index) => {
    // The names must match exactly, and only bookable places are considered. A rule with several
    // names stays as long as one of them is found. For a rule without `places`, `names` is
    // undefined and nothing is found, which is how it comes to apply everywhere.
    const found = places.bookable().filter(({ name }) => names?.includes(name))
    // With an empty list of places, the rule would apply to all of them.
    if (names && !found.length) return []
    // The order of the spread matters: the defaults before `...rule` give way to what the rule
    // sets, while the members after it can't be overridden. 'Guests are on their way' keeps its
    // own message, `optional: true` and categories [2], and gets id 7, `execorder` 6 and an empty
    // `locations`.
    return {
      message: '',
      optional: false,
      groups: [],
      services: [],
      categories: [],
      ...rule,
      id: index + 1,
      locations: found.map(({ id }) => id),
      enabled: true,
      execorder: index,
    }
  })
}
