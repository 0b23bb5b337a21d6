import { isOutcomeUnknown, UnknownOutcomeError } from '@/core/server/transport'
import { lookUpOutcome } from '@/session/undone'
import { hasSessionEnded } from '@/session/unsaved'

/** How far a form has got with its new record. Plain data, to be kept with its unsaved entries. */
export interface Creation<Sent, Made> {
  made?: Made
  /** What was sent, as long as nobody knows whether it was made. */
  unanswered?: Sent
  /** The page went while it was waiting for the answer, so nobody has been told. */
  isInterrupted?: boolean
}

/**
 * Saves a form's record, and makes it at most once: later saves change the one that the first has
 * made. When the answer to the first gets lost, `find` looks for the record by what was sent.
 */
export function createOnce<Sent, Made>(
  find: (sent: Sent) => Promise<Made | undefined>,
  former: Creation<Sent, Made> = {},
) {
  let { made, unanswered, isInterrupted } = former
  let isWaiting = false

  /** `send` makes the record, or changes the one that it is given, and answers it. */
  async function save(sent: Sent, send: (made?: Made) => Promise<Made | undefined>): Promise<Made> {
    made ??= await findUnanswered()
    if (made) return (await send(made)) ?? tellUnknown()
    const earlier = unanswered
    unanswered = sent
    isWaiting = true
    try {
      return (made = (await send()) || tellUnknown())
    } catch (error) {
      if (!isOutcomeUnknown(error)) {
        unanswered = earlier
        throw error
      }
      made = await lookUpOutcome(() => find(sent))
      if (!made) throw error
    } finally {
      isWaiting = false
    }
    // It was found by some of its fields only.
    return save(sent, send)
  }

  async function findUnanswered() {
    if (unanswered === undefined) return undefined
    const isUntold = isInterrupted
    isInterrupted = false
    const found = await find(unanswered).catch(tellUnknown)
    // The server may still be at it. Another one is made only when the person knows that.
    if (!found && isUntold) tellUnknown()
    return found
  }

  function progress(): Creation<Sent, Made> {
    if (made) return { made }
    // A request that the ended session has refused isn't under way.
    return { unanswered, isInterrupted: isInterrupted || (isWaiting && !hasSessionEnded()) }
  }

  return { save, progress }
}

function tellUnknown(cause?: unknown): never {
  throw new UnknownOutcomeError('Whether the record is saved is not known', { cause })
}
