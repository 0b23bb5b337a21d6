import { spawnSync } from 'node:child_process'

/** Installs Debian or Ubuntu packages, which needs root. Returns whether it succeeded. */
export function installPackages(...names) {
  return (
    process.getuid?.() === 0 &&
    runInstaller('apt-get', 'update') &&
    runInstaller('apt-get', 'install', '-y', ...names)
  )
}

/** Runs a command, showing only its stderr. Returns whether it succeeded. */
export function runInstaller(command, ...options) {
  const { status } = spawnSync(command, options, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
  return status === 0
}
