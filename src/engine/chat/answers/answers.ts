import type { Component } from 'vue'
import { lazyComponent } from '@/ui/loading/lazyComponent'
import type { AnswerProps } from './answerProps'
import TextAnswer from './TextAnswer.vue'

interface Answer {
  component: Component<AnswerProps>
  /** Rendered without `AnswerFrame`, so without bubble and Edit button. */
  isBare?: boolean
  /** A plain confirmation, which has no Edit button. */
  isConsent?: boolean
}

const LocationsAnswer = lazyComponent(() => import('./LocationsAnswer.vue'))

/** The component that shows an answer in the log, by the step's `dataType`. */
export const answers: Record<string, Answer | undefined> = {
  dateRangeWeek: { component: TextAnswer },
  date: { component: TextAnswer },
  durationMinutes: { component: TextAnswer },
  ready: { component: TextAnswer, isConsent: true },
  confirm: { component: TextAnswer, isConsent: true },
  customFields: { component: TextAnswer },
  text: { component: lazyComponent(() => import('./WrittenAnswer.vue')) },
  contactsAndGroups: { component: lazyComponent(() => import('./PeopleAnswer.vue')) },
  locationsArray: { component: LocationsAnswer },
  roomsArray: { component: LocationsAnswer },
  reservationSuggestion: {
    component: lazyComponent(() => import('./SuggestionAnswer.vue')),
    isBare: true,
  },
  reservationOccurrences: { component: lazyComponent(() => import('./OccurrenceAnswer.vue')) },
  reservationConfirmation: {
    component: lazyComponent(() => import('./ConfirmationAnswer.vue')),
    isBare: true,
  },
  rating: { component: lazyComponent(() => import('./RatingAnswer.vue')), isBare: true },
}
