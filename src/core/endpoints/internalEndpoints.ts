import type { Client } from '../server/transport'
import { createPeopleEndpoints } from './peopleEndpoints'
import { createPlacesEndpoints } from './placesEndpoints'
import { createReferenceEndpoints } from './referenceEndpoints'
import { createReservationEndpoints } from './reservationEndpoints'

export type InternalEndpoints = ReturnType<typeof createInternalEndpoints>

/** All that `internal-api` offers to the signed-in. */
export function createInternalEndpoints(client: Client) {
  const places = createPlacesEndpoints(client)
  const reference = createReferenceEndpoints(client)
  return {
    endpoints: {
      ...places.endpoints,
      ...reference.endpoints,
      ...createPeopleEndpoints(client),
      ...createReservationEndpoints(client),
    },
    forgetTags: reference.forgetTags,
    resetCache() {
      places.resetCache()
      reference.resetCache()
    },
  }
}
