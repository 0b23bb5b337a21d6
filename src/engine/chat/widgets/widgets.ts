import type { Component } from 'vue'
import type { ChatOption } from '@/core/records/chat'
import { lazyComponent } from '@/ui/loading/lazyComponent'
import type { ChatStep } from '../conversation/useChat'
import ComputedValue from './ComputedValue.vue'
import EventSender from './EventSender.vue'
import RewindButton from './RewindButton.vue'
import StaticValue from './StaticValue.vue'
import type { WidgetProps } from './widgetProps'

interface Widget {
  component: Component<WidgetProps>
  /** Whether the option's script runs before rendering: always, or only if it has one. */
  code?: 'always' | 'perhaps'
  /** If its script fails, the option is hidden and no FAIL is sent. */
  failsQuietly?: boolean
  /** Stays usable after the chart has left its step, since it sends no answer. */
  outlastsStep?: boolean
}

const PlaceSuggestions = lazyComponent(() => import('../places/PlaceSuggestions.vue'))
const PlaceSelector = lazyComponent(() => import('../places/PlaceSelector.vue'))

/** The component for each `widget` name. Plain buttons aren't lazy: every chat uses them. */
export const widgets: Record<string, Widget | undefined> = {
  staticValue: { component: StaticValue },
  computedValue: {
    component: ComputedValue,
    code: 'always',
    failsQuietly: true,
  },
  eventSender: { component: EventSender, outlastsStep: true },
  rewind: { component: RewindButton, outlastsStep: true },
  dynamicOptions: {
    component: lazyComponent(() => import('./DynamicOptions.vue')),
    code: 'always',
    outlastsStep: true,
  },
  chatLink: {
    component: lazyComponent(() => import('../links/ChatLink.vue')),
    code: 'perhaps',
    outlastsStep: true,
  },
  navigate: {
    component: lazyComponent(() => import('../links/PageLinks.vue')),
    code: 'always',
    outlastsStep: true,
  },
  customFields: { component: lazyComponent(() => import('./FormQuestions.vue')) },
  peopleSuggestions: {
    component: lazyComponent(() => import('../people/PeopleSuggestions.vue')),
    code: 'always',
  },
  peopleSelector: { component: lazyComponent(() => import('../people/PeopleSelector.vue')) },
  buildingSuggestions: { component: PlaceSuggestions, code: 'always' },
  roomSuggestions: { component: PlaceSuggestions, code: 'always' },
  buildingSelector: { component: PlaceSelector },
  roomSelector: { component: PlaceSelector },
  locationMultiSelect: {
    component: lazyComponent(() => import('../places/PlaceMultiSelect.vue')),
    code: 'always',
  },
  textArea: { component: lazyComponent(() => import('./FreeText.vue')) },
  weekSelector: { component: lazyComponent(() => import('./WeekSelector.vue')) },
  dateSelector: { component: lazyComponent(() => import('./DateSelector.vue')) },
  reservationSuggestions: {
    component: lazyComponent(() => import('../reservations/ReservationSuggestions.vue')),
    code: 'always',
  },
  reservationOccurrences: {
    component: lazyComponent(() => import('../reservations/ReservationOccurrences.vue')),
    code: 'always',
  },
  reservationConfirmation: {
    component: lazyComponent(() => import('../reservations/ReservationConfirmation.vue')),
  },
  rating: { component: lazyComponent(() => import('./Rating.vue')) },
}

/** Options of a past step are only offered if they outlast it. */
export function isOffered(option: ChatOption, step: ChatStep, currentStep: string) {
  return step.key === currentStep || !!widgets[option.widget]?.outlastsStep
}
