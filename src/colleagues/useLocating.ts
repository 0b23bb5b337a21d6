import { shallowRef } from 'vue'
import type { FoundColleague } from '@/core/records/people/foundColleague'
import { visitsOf } from './on-plan/whereabouts'

export interface ColleagueAtPlace {
  locationid: number
  colleague: FoundColleague
}

/**
 * Calls `go` with a colleague's place. If they have several visits, sets `asked` instead, so that
 * the user can choose one.
 */
export function useLocating(go: (to: ColleagueAtPlace) => void) {
  const asked = shallowRef<FoundColleague>()

  function locate(colleague: FoundColleague) {
    const [visit, ...others] = visitsOf(colleague)
    if (others.length) asked.value = colleague
    else if (visit) go({ locationid: visit.locationid, colleague })
  }

  function choose(locationid: number) {
    const colleague = asked.value
    asked.value = undefined
    if (colleague) go({ locationid, colleague })
  }

  return { asked, locate, choose }
}
