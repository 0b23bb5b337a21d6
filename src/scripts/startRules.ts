import type { Rule } from '@/core/records/administratorScript'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { User } from '@/core/records/user'
import { useContactInfoStore } from '@/people/contactInfoStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import type { CardData } from '@/calendar-cards/cardData'
import { ReservationVM } from './model/ReservationVM'
import { runScript } from './runScript'

export interface RuleRun {
  rules: readonly Rule[]
  /** Scripts may change it. */
  reservation: ReservationOccurrence
  locations: readonly number[]
  card?: CardData
  /** Ends the run: whatever its scripts still do then counts no more. */
  signal: AbortSignal
  onStart?: (rule: Rule) => void
  /** Every rule has passed. */
  onPass?: () => void
  onFail: (failure: ScriptFailure) => void
}

export interface ScriptFailure {
  rule: Rule
  /** What the rule has against it; an empty text when it doesn't say. Nothing: its script broke. */
  feedback?: string
  /** Goes on with the next rule. */
  proceed: () => void
}

/** Runs the rules one after another. After a failure the run waits for `proceed`. */
export async function startRules(run: RuleRun) {
  const { rules, locations, card, signal, onStart, onPass, onFail } = run
  // When something doesn't arrive, the scripts work with the rest.
  await loadForScripts(run).catch(() => {})
  const reservation = new ReservationVM(run.reservation, locations)
  runFrom(0)

  function runFrom(index: number) {
    if (signal.aborted) return
    const rule = rules[index]
    if (!rule) return onPass?.()
    onStart?.(rule)

    // Later, since the writes that this rule has made come first.
    const proceed = once(() => queueMicrotask(() => runFrom(index + 1)))
    const decide = once((feedback?: string, isPassed = false) => {
      if (isPassed) proceed()
      else if (!signal.aborted) onFail({ rule, feedback, proceed })
    })
    const exec = (outcome?: unknown) =>
      decide(outcome === true ? (rule.message ?? '') : textOf(outcome), !outcome)
    try {
      runScript(rule, { reservation, locations, card, exec })
    } catch (error) {
      console.error('rule error', rule.name, error)
      decide()
    }
  }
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

function once<Given extends unknown[]>(act: (...given: Given) => void) {
  let isDone = false
  return (...given: Given) => {
    if (isDone) return
    isDone = true
    act(...given)
  }
}
