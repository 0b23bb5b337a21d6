import type { Component } from 'vue'
import { lazyComponent } from '@/ui/loading/lazyComponent'
import type { AnswerProps } from './answerProps'
import TextAnswer from './TextAnswer.vue'

interface Answer {
  component: Component<AnswerProps>
  /** Without the shape and the pencil of the others. */
  isBare?: boolean
  /** It only says yes: there is nothing to change about it. */
  isConsent?: boolean
}

const LocationsAnswer = lazyComponent(() => import('./LocationsAnswer.vue'))

/** How answers are repeated in the conversation, by the kind of data that definitions give them. */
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
