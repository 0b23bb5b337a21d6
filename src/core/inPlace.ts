import type { AnyStateMachine } from 'xstate'

/**
 * `inPlace(chart).provide(…)` gives a statechart its services where `provide` alone would build the
 * whole chart a second time while people wait for the first page. Only for charts that run once.
 */
export function inPlace<Chart extends AnyStateMachine>(chart: Chart): Pick<Chart, 'provide'> {
  const { implementations } = chart
  return {
    provide(services: Partial<typeof implementations>) {
      Object.assign(implementations.actors, services.actors)
      Object.assign(implementations.actions, services.actions)
      Object.assign(implementations.guards, services.guards)
      return chart
    },
  }
}
