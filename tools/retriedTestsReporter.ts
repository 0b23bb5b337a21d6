import type { Reporter } from 'vitest/node'

/** Names each test that passed only at its second try. Vitest's own report does so only for slow ones. */
export const retriedTestsReporter: Reporter = {
  onTestRunEnd(modules) {
    const retried = modules
      .flatMap(({ children }) => [...children.allTests('passed')])
      .filter((test) => test.diagnostic()?.retryCount)
    if (!retried.length) return
    console.warn('Passed only when tried again, so look for a race:')
    for (const { module, fullName } of retried)
      console.warn(`  ${module.relativeModuleId} > ${fullName}`)
  },
}
