import { withLists } from '../records/lists'
import type { FloorPlan } from '../records/places/floorPlan'
import { keptRead } from '../server/keptRead'
import { delegateAuthHeader, service, webapi } from '../server/transport'

/** Asks which of the floors still have a free place. */
export interface FloorAvailabilityRequest {
  from: string
  to: string
  checkfloorplanids: number[]
  /** The reservation being edited, whose own places count as free. */
  reservationid?: string
  /** JSON text of the search filters. */
  jsonfilter?: string
}

const floorPlans = keptRead(async (floorplanid: number) => {
  const path = 'Services/FloorplansWS.svc/LoadByFloorplanId'
  return withLists(await service<FloorPlan>(path, { floorplanid }), 'items', 'fields')
})

/** An empty array for a group without a plan of its own (id 0 or none). */
export async function loadFloorPlanById(id = 0): Promise<FloorPlan | []> {
  return id > 0 ? floorPlans.read(id) : []
}

export function fetchFloorPlanLadderAvailability(body: FloorAvailabilityRequest) {
  return webapi<number[]>(
    'webapi/locations/floorplanladderavailability',
    body,
    delegateAuthHeader(),
  )
}
