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

/** What a rule has against it. */
export interface Objection {
  /** Its script broke. */
  isBroken?: boolean
  /** Empty when the rule doesn't say. */
  text: string
}

export interface PreparedRule {
  rule: Rule
  /** Runs its script. Nothing: it has nothing against it. A script may also never answer. */
  judge: () => Promise<Objection | undefined>
}

/** Makes rules ready to be asked, one after another, about the same reservation. */
export async function prepareRules(run: RuleRun): Promise<PreparedRule[]> {
  const { rules, locations, card } = run
  // When something doesn't arrive, the scripts work with the rest.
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

/** Scripts read people and places without waiting for them. */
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

/** Scripts also hand on the errors of their requests. */
function textOf(outcome: unknown) {
  if (typeof outcome !== 'object' || !outcome) return String(outcome)
  return 'message' in outcome ? String(outcome.message) : JSON.stringify(outcome)
}
