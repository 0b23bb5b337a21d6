import { isOutcomeUnknown, UnknownOutcomeError } from '@/core/server/transport'
import { lookUpOutcome } from '@/session/undone'
import { hasSessionEnded } from '@/session/unsaved'

/** How far a form has got with its new record. Plain data, to be kept with its unsaved entries. */
export interface Creation<Sent, Made> {
  made?: Made
  /** The data sent, while it is unknown whether the record was created. */
  unanswered?: Sent
  /** The page was unloaded before the response came, so the user hasn't been warned. */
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

  /** `send` creates the record, or updates the one that it is given, and returns it. */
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
    // `find` matched only some fields, so save again to update the rest.
    return save(sent, send)
  }

  async function findUnanswered() {
    if (unanswered === undefined) return undefined
    const isUntold = isInterrupted
    isInterrupted = false
    const found = await find(unanswered).catch(tellUnknown)
    // The server may still be saving. Warn the user once before creating another record.
    if (!found && isUntold) tellUnknown()
    return found
  }

  function progress(): Creation<Sent, Made> {
    if (made) return { made }
    // A request that was refused because the session ended doesn't count as interrupted.
    return { unanswered, isInterrupted: isInterrupted || (isWaiting && !hasSessionEnded()) }
  }

  return { save, progress }
}

function tellUnknown(cause?: unknown): never {
  throw new UnknownOutcomeError('Whether the record is saved is not known', { cause })
}
