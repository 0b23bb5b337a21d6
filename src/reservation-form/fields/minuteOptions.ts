/** 0 to 60 minutes in steps of five, plus `present`; values below `least` are left out. */
export function minuteOptions(least: number, present: number): number[] {
  const steps = Array.from({ length: 13 }, (_, step) => step * 5)
  const offered = new Set([...steps, present].filter((minutes) => minutes >= least))
  // Places may need more than an hour.
  if (!offered.size) offered.add(least)
  return [...offered].sort((a, b) => a - b)
}
