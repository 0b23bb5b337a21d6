import type { AnyStateMachine } from 'xstate'

/**
 * Gives a statechart its services, where the chart's own `provide` would build the whole of it a
 * second time while people wait for the first page. It changes the chart that it is given, so it
 * is only for charts that run once. Name the chart's type when services read their input.
 */
export function provideInPlace<Chart extends AnyStateMachine>(
  chart: Chart,
  services: Parameters<Chart['provide']>[0],
): Chart {
  const { actors, actions, guards } = chart.implementations
  Object.assign(actors, services.actors)
  Object.assign(actions, services.actions)
  Object.assign(guards, services.guards)
  return chart
}
