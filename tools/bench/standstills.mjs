/** Runs in the page, before its own scripts. */
export function noteStandstills() {
  window.standstills = []
  new PerformanceObserver((list) => window.standstills.push(...list.getEntries())).observe({
    type: 'longtask',
  })
}

/** The longest task since the previous call, ignoring any that ended before `from` (page time). */
export async function longestStandstill(page, from = 0) {
  const longest = await page.evaluate((start) => {
    const noted = window.standstills.splice(0)
    const since = noted.filter(({ startTime, duration }) => startTime + duration > start)
    return Math.max(0, ...since.map(({ duration }) => duration))
  }, from)
  return longest ? `${longest} ms` : 'less than 50 ms'
}
