import { DEFAULT_RESOURCE_IMAGE } from './defaultResourceImage'
import combinedRoom from './combined-room.png?no-inline'
import desk from './desk.png?no-inline'
import facility from './facility.png?no-inline'
import meeting from './meeting.png?no-inline'
import office from './office.png?no-inline'
import parking from './parking.png?no-inline'
import remote from './remote.png?no-inline'
import vehicle from './vehicle.png?no-inline'

/** The picture of each category of places and things; an unknown category has none. */
export const RESOURCE_CATEGORY_ICONURL: Readonly<Partial<Record<string, string>>> = {
  other: DEFAULT_RESOURCE_IMAGE,
  'meeting-room': meeting,
  desk,
  office,
  'combined-room': combinedRoom,
  'parking-bay': parking,
  vehicle,
  facility,
  resource: DEFAULT_RESOURCE_IMAGE,
  remote,
}
