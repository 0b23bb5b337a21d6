import { computed } from 'vue'
import { findParentFloorplan } from '@/core/places/parentFloorplan'
import type { FloorPlan } from '@/core/records/places/floorPlan'
import type { FoundColleague } from '@/core/records/people/foundColleague'
import { readPlan, type Plan } from '@/maps/plan'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useIntlStore } from '@/session/intlStore'
import { floorNumber, siblingFloors } from './floors'
import { useColleaguesOnPlan } from './useColleaguesOnPlan'

interface Given {
  /** The selected plan; `floor` is set once it has loaded. */
  choice: () => { floorplanId?: number; floor?: FloorPlan }
  /** Whether to show a place on the plan. */
  isShown: (id: number) => boolean
  /** Everybody whom the plan marks. */
  people: () => readonly FoundColleague[]
  /** Those of `people` who are also listed when they are on another floor or elsewhere. */
  colleagues: () => readonly FoundColleague[]
}

/** One floor: its plan, its sibling floors, its parent plan and the people on them. */
export function useFloor({ choice, isShown, people, colleagues }: Given) {
  const places = useLocationInfoStore()

  const floorplanId = computed(() => choice().floorplanId)
  const owner = computed(() =>
    places.groups.find((group) => group.directfloorplan && group.floorplanid === floorplanId.value),
  )
  /** All floors of the building, including this one; empty if there is only one. */
  const floors = computed(() => siblingFloors(places.groups, floorplanId.value))
  const plan = computed((): Plan | undefined => {
    const { floor, floorplanId } = choice()
    const whole = floor && floorplanId ? readPlan(floorplanId, floor) : undefined
    if (!whole) return undefined
    const locationCoords = new Map([...whole.locationCoords].filter(([id]) => isShown(id)))
    return { ...whole, locationCoords }
  })
  const { visited, markers, inside, outside } = useColleaguesOnPlan(people, () => plan.value)

  return {
    floorplanId,
    floorName: computed(
      () =>
        owner.value?.name ||
        useIntlStore().t('common.floor-number', {
          floorNumber: floorNumber(floors.value, owner.value),
        }),
    ),
    /** The group to which the plan belongs. */
    owner,
    floors,
    parent: computed(() => findParentFloorplan(floorplanId.value, places.groups)),
    plan,
    visited,
    markers,
    elsewhere: computed(() => {
      const here = floors.value.length ? floors.value : [owner.value]
      return outside(
        here.flatMap((group) => group?.id ?? []),
        colleagues(),
      )
    }),
    peopleIn: (group: number) => inside(group, colleagues()),
  }
}
