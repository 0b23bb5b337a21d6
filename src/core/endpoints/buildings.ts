import type { Building, BuildingOccupancy, OccupancyBand } from '../records/places/occupancy'
import { keptRead } from '../server/keptRead'
import { delegateAuthHeader, report, webapi, type ReportQuery } from '../server/transport'

export interface BuildingsQuery extends Omit<ReportQuery, 'withCount'> {
  search: { fields: string[]; values: string[] }
  withcount?: boolean
}

const occupancySettings = keptRead(() => report<OccupancyBand>('buildingoccupancysettings'))

/** Cached for the session; undefined on failure. */
export const getOccupancySettings = occupancySettings.readOrNothing

export function getBuildings({
  search,
  filter = [],
  fields = [],
  pageCount = 1000,
  pageOffset = 0,
  orderBy = 'name',
  orderType = 'a',
  withcount: withCount = true,
}: BuildingsQuery) {
  const page = { pageCount, pageOffset, orderBy, orderType, withCount }
  return report<Building>('buildings', { search, filter, fields, ...page })
}

export function getBuildingOccupancy(body: {
  locationids: number[]
  datefrom: string
  dateto: string
}) {
  const path = 'webapi/reservations/buildingsoccupancy'
  return webapi<BuildingOccupancy[]>(path, body, delegateAuthHeader())
}
