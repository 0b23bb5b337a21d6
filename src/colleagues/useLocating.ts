import { shallowRef } from 'vue'
import type { FoundColleague } from '@/core/records/foundColleague'
import { staysOf } from './on-plan/whereabouts'

export interface ColleagueAtPlace {
  locationid: number
  colleague: FoundColleague
}

/** Leads to where a colleague is. Who has several places is put into `asked`, to ask which. */
export function useLocating(go: (to: ColleagueAtPlace) => void) {
  const asked = shallowRef<FoundColleague>()

  function locate(colleague: FoundColleague) {
    const [stay, ...others] = staysOf([colleague])
    if (others.length) asked.value = colleague
    else if (stay) go({ locationid: stay.locationid, colleague })
  }

  function choose(locationid: number) {
    const colleague = asked.value
    asked.value = undefined
    if (colleague) go({ locationid, colleague })
  }

  return { asked, locate, choose }
}
