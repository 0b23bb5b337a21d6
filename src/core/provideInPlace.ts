import type { AnyStateMachine } from 'xstate'

/**
 * Like the machine's `provide`, but without building the machine a second time, which would delay
 * the first page. It mutates the machine, so use it only for machines that run once. Pass the type
 * argument when the services read their input.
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
