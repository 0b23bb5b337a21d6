/*
 * Checks from a table how a tap extends, cuts or empties a run of work periods.
 */
import { expect, test } from 'vitest'
import { tapWorkPeriod } from './workPeriodRun'

/**
 * Four periods of two hours without gaps: A is 480 to 600, B 600 to 720, and so on.
 */
const periods = ['A', 'B', 'C', 'D'].map((name, index) => ({
  id: index + 1,
  name,
  startsat: 480 + index * 120,
  endsat: 600 + index * 120,
  preselect: false,
}))

function pick(names: string) {
  return periods.filter(({ name }) => names.includes(name))
}

// Expected names follow the result's order: A and D come sorted, then the fillers B and C, giving
// "ADBC".
test.each([
  ['', 'C', 'C'],
  ['A', 'B', 'AB'],
  ['A', 'C', 'ACB'],
  ['D', 'A', 'ADBC'],
  ['ABC', 'B', 'A'],
  ['ABCD', 'C', 'AB'],
  ['ABC', 'A', 'BC'],
  ['ABC', 'C', 'AB'],
  ['A', 'A', ''],
])('with %j chosen, a tap on %s leaves %j', (chosen, tapped, expected) => {
  for (const period of pick(tapped)) {
    const result = tapWorkPeriod(pick(chosen), period, periods)
    expect(result.map(({ name }) => name).join('')).toBe(expected)
  }
})
