import type { Rule } from '@/core/records/administratorScript'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { User } from '@/core/records/people/user'
import { useContactInfoStore } from '@/people/contactInfoStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import type { CardData } from '@/calendar-cards/cardData'
import { ReservationVM } from './model/records/ReservationVM'
import { runScript } from './runScript'

export interface RuleRun {
  rules: readonly Rule[]
  /** Scripts may change it. */
  reservation: ReservationOccurrence
  locations: readonly number[]
  card?: CardData
}

/** A rule's objection to the reservation. */
export interface Objection {
  /** The script threw, or has a syntax error. */
  isBroken?: boolean
  /** Empty if the rule gives no message. */
  text: string
}

export interface PreparedRule {
  rule: Rule
  /** Runs the script. Resolves to undefined if the rule passes; may never resolve. */
  judge: () => Promise<Objection | undefined>
}

/** Prepares rules to be run one after another on the same reservation. */
export async function prepareRules(run: RuleRun): Promise<PreparedRule[]> {
  const { rules, locations, card } = run
  // If a load fails, the scripts run with whatever has loaded.
  await loadForScripts(run).catch(() => {})
  const reservation = new ReservationVM(run.reservation, locations)

  function judge(rule: Rule) {
    return new Promise<Objection | undefined>((resolve) => {
      function exec(outcome?: unknown) {
        if (!outcome) resolve(undefined)
        else resolve({ text: outcome === true ? (rule.message ?? '') : textOf(outcome) })
      }
      try {
        runScript(rule, { reservation, locations, card, exec })
      } catch (error) {
        console.error('rule error', rule.name, error)
        resolve({ isBroken: true, text: '' })
      }
    })
  }
  return rules.map((rule) => ({ rule, judge: () => judge(rule) }))
}

/** Preloads people and places, since scripts read them synchronously. */
async function loadForScripts({ reservation, locations }: RuleRun) {
  const contacts = useContactInfoStore()
  const places = useLocationInfoStore()
  const unnamed = reservation.attendees.filter(({ userid, user }) => userid && !user)
  await Promise.all([
    ...unnamed.map(async (attendee) => {
      const { userid = 0 } = attendee
      const person =
        contacts.getCachedContact(userid, true) ?? (await contacts.loadById(userid, true))
      if (person) attendee.user = new User(person)
    }),
    ...locations.filter((id) => !places.getCachedLocation(id)).map(places.loadById),
  ])
}

/** Scripts may also pass `exec` the error object of a failed request. */
function textOf(outcome: unknown) {
  if (typeof outcome !== 'object' || !outcome) return String(outcome)
  return 'message' in outcome ? String(outcome.message) : JSON.stringify(outcome)
}
