/*
 * Supplies a complete display rule whose code writes the reservation's subject and its start and
 * end times on the first two lines of the card.
 */
import { RULE_TYPES } from '@/core/codes'
import type { Rule } from '@/core/records/administratorScript'

/**
 * This is text to be run elsewhere, so names such as `df`, `timeFormat` and `exec` must exist
 * where it runs. A missing subject gives an empty first line. `exec(false)` stands in `finally`,
 * so it is also reached after an error that `catch` has logged.
 */
const code = `/*
  A display rule receives the card in "reservationCard":

    line1, line2, line3, line4   the lines of text
    status                       the text of the status
    statusType                   the status itself, one of reservationstatustypes
    statusBar                    the text beside the calendar
    bgcolor, color               "#" and six digits, for the background and the text

  reservationstatustypes: DEFAULT, TENTATIVE, CHECK_IN, IN_USE, USED, TERMINATED, EXTERNAL,
  PERMANENT, ENDED

  Set the fields one by one: a new card in place of the old one is not shown. Please don't make any
  network calls. A rule runs for every card on the screen, again and again.
*/
try {
  if (reservationCard.statusType === reservationCard.reservationstatustypes.TENTATIVE) {
    console.log('This reservation is tentative');
  }
  reservationCard.line1 = reservation.get('subject') || '';
  reservationCard.line2 =
    df.format(reservation.startDate(), timeFormat()) +
    ' - ' +
    df.format(reservation.endDate(), timeFormat());
} catch (error) {
  console.error('Error in card rule: ', error);
} finally {
  exec(false);
}
`

/** The sandbox's initial rule. It isn't stored on the server. */
export const draftCardRule: Rule = {
  id: 1_000_000,
  name: 'Draft Card Rule',
  ruletype: RULE_TYPES.DISPLAY,
  message: 'TEST MESSAGE',
  optional: false,
  enabled: true,
  execorder: 0,
  groups: [],
  services: [],
  locations: [],
  categories: [],
  code,
}
