import { convertASPNETtoDate, convertDateToASPNET } from '@/core/dates/dates'
import type { Rule } from '@/core/records/administratorScript'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { CardData } from '@/calendar-cards/cardData'
import { compileScript } from './compileScript'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { createAttendeeVM } from './model/records/attendeeVM'
import { IntegrationVM } from './model/records/IntegrationVM'
import { kendo } from './model/kendo'
import { createLocationVM } from './model/records/locationVM'
import { ReservationVM } from './model/records/ReservationVM'
import { serviceVM } from './model/records/serviceVM'
import { createUserVM } from './model/records/userVM'
import { VelandraMath } from './model/VelandraMath'
import { vx3 } from './model/vx3'
import { WebServicePromise } from './model/WebServicePromise'
import { webServiceRequest } from './model/webServiceRequest'

export interface ScriptRun {
  reservation: ReservationVM
  /** The places that the reservation is tested for. */
  locations: readonly number[]
  /** Only for card rules, which change its fields in place. */
  card?: CardData
  /** The script's result callback: a falsy value means it passes. Only the first call counts. */
  exec: (outcome?: unknown) => void
}

/** Runs a rule's script with the script API in scope. Its synchronous errors propagate. */
export function runScript(
  rule: Rule,
  { reservation, locations, card = undefined, exec }: ScriptRun,
) {
  const { dateFunctions: df } = vx3
  vx3.loginService.script = rule.name

  // A function that also works without `new`, as scripts call it either way.
  function reservationVM() {
    return new ReservationVM(copyReservation(new ReservationOccurrence()), locations)
  }

  /** Names and order are what the organisations' scripts rely on. */
  const scope = {
    reservation,
    message: rule.message,
    ruleLocations: rule.locations,
    ruleServices: rule.services,
    exec,
    kendo,
    vx3,
    reservationVM,
    locationVM: createLocationVM(),
    serviceVM,
    integrationsVM: new IntegrationVM(),
    userVM: createUserVM(),
    attendeeVM: createAttendeeVM(),
    webServiceRequest,
    WebServicePromise,
    VelandraMath,
    df,
    dateFormat: df.dateFormat,
    timeFormat: df.timeFormat,
    convertDateToASPNET,
    convertASPNETtoDate,
    reservationCard: card ?? null,
  }
  compileScript(rule.code, Object.keys(scope))(...Object.values(scope))
}

/** Scripts also write `fail` where promises have `catch`. */
if (!('fail' in Promise.prototype)) {
  // oxlint-disable-next-line no-extend-native
  Object.defineProperty(Promise.prototype, 'fail', {
    value: Promise.prototype.catch,
    configurable: true,
    writable: true,
  })
}
