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
  return pull('Listener/MobileWS.svc/Pull', body)
}

export function listenSchedulerPullData(body: {
  fromdate: string
  range: number
  frequency: number
  uid: string
  date: string
  locationids: number[]
}) {
  return pull('Listener/SchedulerWS.svc/Pull', body)
}

async function pull(path: string, body: object) {
  const changes = await service<PulledChanges | undefined>(path, body)
  // The caller sets the client's clock from it.
  if (!changes?.serverTime) throw new Error('The server did not tell its time')
  return changes
}
