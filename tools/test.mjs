// All checks in the order in which they fail fastest: npm test.
import { spawnSync } from 'node:child_process'
import { ensureChromium } from './ensureChromium.mjs'

ensureChromium()
const steps = [
  ['vue-tsc', '--noEmit'],
  ['oxlint', '--quiet'],
  ['prettier', '--check', '--log-level', 'warn', '.'],
  ['vitest', 'run'],
  ['playwright', 'test'],
]
for (const step of steps) {
  console.log(`\n› ${step.join(' ')}`)
  const { status } = spawnSync('npx', ['--no-install', ...step], { stdio: 'inherit' })
  if (status !== 0) process.exit(status ?? 1)
}
