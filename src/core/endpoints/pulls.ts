import { service } from '../server/transport'

/** What changed since `fromdate`; times in wire form. */
export interface PulledChanges {
  serverTime: string
  /** To be sent as `fromdate` next time. */
  transDate: string
  user: boolean
  location: boolean
  reservations: boolean
  notifications: unknown[]
}

export function listenMobilePullData(body: { fromdate: string; range: number }) {
  return service<PulledChanges>('Listener/MobileWS.svc/Pull', body)
}

export function listenSchedulerPullData(body: {
  fromdate: string
  range: number
  frequency: number
  uid: string
  date: string
  locationids: number[]
}) {
  return service<PulledChanges>('Listener/SchedulerWS.svc/Pull', body)
}
