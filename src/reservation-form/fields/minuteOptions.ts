/** Minutes in steps of five up to an hour, none below the least, with the present ones among them. */
export function minuteOptions(least: number, present: number): number[] {
  const steps = Array.from({ length: 13 }, (_, step) => step * 5)
  const offered = new Set([...steps, present].filter((minutes) => minutes >= least))
  // Places may need more than an hour.
  if (!offered.size) offered.add(least)
  return [...offered].sort((a, b) => a - b)
}
