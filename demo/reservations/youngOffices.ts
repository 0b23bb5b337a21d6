/*
 * Fills the meeting rooms of the young sites with random meetings around today, after entering a
 * few fixed reservations that are unusual in some way. Everything goes through one `Planner`,
 * whose `today` anchors all the dates, so the data moves along with the current day.
 */
import { RECURRENCE_TYPES, RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { DAY, HOUR, MINUTE } from '../dates'
import type { Organisation } from '../organisation'
import { RESOURCE } from '../places/placeFields'
import { isYoung } from '../places/youngSites'
import { Random } from '../random'
import { BERLIN, KOLKATA } from '../zones'
import { subjects } from './fullHouse'
import { isWeekend, Planner } from './planner'

const { RESERVATION, EXTERNAL, PERMANENT } = RESERVATION_TYPE_FLAGS

/** Books `youngSites` with meetings and with edge cases for the scheduler. */
export function fillYoungOffices(organisation: Organisation) {
  const planner = new Planner(organisation)
  const random = new Random(11)
  planOddOnes(planner, organisation)
  const rooms = organisation.places
    .bookable()
    .filter((place) => isYoung(organisation.places, place))
    .filter(({ resourcetypes }) => resourcetypes.includes(RESOURCE.meetingRoom))
  // Covers twelve days, from two days ago to nine days ahead. Weekends stay empty, except that
  // today gets meetings even if it is a Saturday or Sunday.
  for (let day = planner.today - 2 * DAY; day <= planner.today + 9 * DAY; day += DAY) {
    if (day !== planner.today && isWeekend(day)) continue
    for (const { id, zone } of rooms) {
      for (const hour of random.sample([9, 10, 11, 13, 14, 15], 3)) {
        // The hour is local to the room, so rooms in different zones are all busy during their own
        // working day. The latest possible meeting starts at 15:30 and ends at 16:30.
        const start = planner.at(day, `${hour}:${random.pick(['00', '30'])}`, zone)
        planner.enter({
          start,
          end: start + random.pick([30, 45, 60]) * MINUTE,
          zone,
          host: 30 + random.below(10),
          guests: [66 + random.below(10)],
          locations: [id],
          checkedIn: true,
          details: { subject: random.pick(subjects) },
        })
      }
    }
  }
}

function planOddOnes(planner: Planner, { book }: Organisation) {
  const { today } = planner
  const at = (time: string, zone = BERLIN) => planner.at(today, time, zone)
  planner.enter({
    start: at('10:00'),
    end: at('11:30'),
    zone: BERLIN,
    host: 31,
    guests: [32, 33],
    locations: planner.named('Kade', 'Sluis'),
    details: { subject: 'Harbour festival, both rooms' },
  })
  planner.enter({
    start: at('15:00'),
    end: at('16:00'),
    zone: BERLIN,
    host: 34,
    locations: planner.named('Sluis'),
    details: { subject: 'Booked in the calendar', reservationtype: RESERVATION | EXTERNAL },
  })
  // Runs past midnight, from 23:00 to 03:00. The end is added as a duration because `at` works
  // with today's date, and 03:00 today would lie before the start.
  planner.enter({
    start: at('23:00', KOLKATA),
    end: at('23:00', KOLKATA) + 4 * HOUR,
    zone: KOLKATA,
    host: 35,
    guests: [36],
    locations: planner.named('Night desk'),
    details: { subject: 'Release night' },
  })
  // Each occurrence lasts from midnight to midnight and all seven weekday bits are set, so the van
  // is taken without a gap. Starting a week ago puts today in the middle of a running series.
  planner.enter({
    start: planner.at(today - 7 * DAY, '00:00', BERLIN),
    end: planner.at(today - 6 * DAY, '00:00', BERLIN),
    zone: BERLIN,
    host: 37,
    locations: planner.named('Delivery van'),
    recurrence: { recurrencetype: RECURRENCE_TYPES.WEEKLY, repeaton: 0b1111111 },
    details: { subject: 'The workshop’s van', reservationtype: PERMANENT },
  })

  // Tomorrow's occurrence is moved to today, so that one series has two on the same day.
  const talks = planner.enter({
    start: at('09:00'),
    end: at('09:30'),
    zone: BERLIN,
    host: 38,
    guests: [39],
    locations: planner.named('Kade'),
    recurrence: { recurrencetype: RECURRENCE_TYPES.WEEKLY, repeaton: 0b1111111 },
    details: { subject: 'Quay round' },
  })
  // The series repeats daily from today, which makes index 1 the occurrence of tomorrow.
  const tomorrow = talks[1]
  if (!tomorrow) return
  // Only the times change. `date` still names tomorrow's slot, so today has the talk at 09:00 and
  // at 16:00, and tomorrow has none.
  book.change(tomorrow, (occurrence) => {
    occurrence.start = at('16:00')
    occurrence.end = at('16:30')
  })
}
