import type { Component } from 'vue'
import { lazyComponent } from '@/ui/loading/lazyComponent'
import ComputedValue from './ComputedValue.vue'
import EventSender from './EventSender.vue'
import RewindButton from './RewindButton.vue'
import StaticValue from './StaticValue.vue'
import type { WidgetProps } from './widgetProps'

interface Widget {
  component: Component<WidgetProps>
  /** Whether the option's code runs first: always, or only where there is some. */
  code?: 'always' | 'perhaps'
}

const PlaceSuggestions = lazyComponent(() => import('../places/PlaceSuggestions.vue'))
const PlaceSelector = lazyComponent(() => import('../places/PlaceSelector.vue'))

/** How the options of a step are drawn, by the name that definitions give them. Every chat has the plain buttons. */
export const widgets: Record<string, Widget | undefined> = {
  staticValue: { component: StaticValue },
  computedValue: {
    component: ComputedValue,
    code: 'always',
  },
  eventSender: { component: EventSender },
  rewind: { component: RewindButton },
  dynamicOptions: {
    component: lazyComponent(() => import('./DynamicOptions.vue')),
    code: 'always',
  },
  chatLink: { component: lazyComponent(() => import('../links/ChatLink.vue')), code: 'perhaps' },
  navigate: { component: lazyComponent(() => import('../links/PageLinks.vue')), code: 'always' },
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
