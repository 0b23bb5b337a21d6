/*
 * Mails people who are newly asked to a reservation, and carries out their answer when they follow
 * a link. For each link an action is stored under a random signature; the link carries the
 * signature, and the endpoint uses it to find the action again. Actions name the occurrence by its
 * original start, so a link still works after the occurrence has moved.
 */
import { ATTENDEE_RESPONSE_TYPE } from '@/core/codes'
import { toIso } from '../dates'
import { forbidden, type Endpoints } from '../endpoint'
import type { Organisation } from '../organisation'
import { toClock } from '../zones'
import type { Occurrence } from './book'
import { formatDay } from './recurrence'

/**
 * The keys are also the last part of the endpoint's path, so renaming one breaks links that are
 * already in a mail.
 */
const answers = {
  accept: { response: ATTENDEE_RESPONSE_TYPE.ACCEPTED, label: 'Accept', told: 'You accepted' },
  decline: { response: ATTENDEE_RESPONSE_TYPE.DECLINED, label: 'Decline', told: 'You declined' },
}

/** The action behind a link in a mail, valid only for the recipient. */
export interface SignedAction {
  path: string
  userid: number
  reservationid: string
  /** The occurrence's original start. */
  date: number
}

/** Mails the newly invited attendees, with links to accept or decline. */
export function invite(organisation: Organisation, occurrence: Occurrence, invited: Set<number>) {
  const { details, start, date, reservation } = occurrence
  for (const { userid, responsetype } of details.attendees) {
    const person = organisation.people.get(userid)
    // Leaves out those who have answered already and those whose id is in `invited`.
    const isAsked = responsetype === ATTENDEE_RESPONSE_TYPE.NONE && !invited.has(userid)
    if (!person || !isAsked) continue
    // The mail gives the time by the recipient's own clock, not by that of the place.
    const clock = toClock(start, person.zone)
    organisation.mails.push({
      to: person.email,
      subject: details.subject || 'An invitation',
      text: `You are invited: ${formatDay(clock)}, ${toIso(clock).slice(11, 16)}.`,
      links: person.isContact
        ? []
        : Object.entries(answers).map(([path, { label }]) => {
            // Each link gets its own signature, so the one for accepting can't be used to decline.
            const signature = crypto.randomUUID()
            organisation.actions.set(signature, {
              path,
              userid,
              reservationid: reservation.id,
              date,
            })
            const query = new URLSearchParams({ path, _sig: signature, id: reservation.id })
            // Encoding the whole query once more turns it into a single segment of the route.
            return { label, route: `/action/${encodeURIComponent(query.toString())}` }
          }),
    })
  }
}

export const actionEndpoints: Endpoints = {
  'webapi/action/*': ({ organisation, me, headers, rest }) => {
    const action = organisation.actions.get(headers.get('vx3_actionsig') ?? '')
    const answer = Object.entries(answers).find(([path]) => path === rest)?.[1]
    // The signature has to belong to the very answer that the path names.
    if (!action || !answer || action.path !== rest) throw forbidden('This link is not valid.')
    if (action.userid !== me.id) throw forbidden('This link was sent to somebody else.')
    const { reservationid, date } = action
    const occurrences = organisation.book.get(reservationid)?.occurrences
    const occurrence = occurrences?.find((occurrence) => occurrence.date === date)
    // The reservation may have been deleted since the mail was sent. That is answered with a
    // message, not an error.
    if (!occurrence) return { message: 'This reservation doesn’t exist any more.' }
    // The action stays stored, so a link can be followed again, and the other link can still
    // change the answer.
    organisation.book.change(occurrence, ({ details }) => {
      const mine = details.attendees.find(({ userid }) => userid === me.id)
      if (mine) mine.responsetype = answer.response
    })
    return {
      message: `${answer.told} “${occurrence.details.subject}”.`,
      redirect: `/reservation-summary/${reservationid}/${toIso(toClock(date, me.zone))}`,
    }
  },
}
