import type { Person } from '../people/people'
import type { Sessions } from '../session/sessions'
import { planDesks, type DeskNews, type Period } from './planDesks'

/** Milliseconds from one planned day to the next, so that they can be seen to arrive. */
const PACE = 120

/** Runs desk planning, even after a disconnect. A person's new run cancels their previous one. */
export class DeskRuns {
  private readonly running = new Map<Person, symbol>()

  constructor(private readonly sessions: Sessions) {}

  knows(token: string) {
    return this.sessions.find(token) !== undefined
  }

  /** Returns false if the token has no session. */
  start(token: string, period: Period, tell: (news: DeskNews) => void) {
    const session = this.sessions.find(token)
    if (!session) return false
    const { organisation, person } = session
    const mine = Symbol()
    this.running.set(person, mine)
    const news = planDesks(organisation, person, period)
    const step = () => {
      if (this.running.get(person) !== mine) return
      const { value, done } = news.next()
      if (done) return
      tell(value)
      setTimeout(step, PACE)
    }
    step()
    return true
  }
}
