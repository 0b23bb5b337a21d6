import { spawnSync } from 'node:child_process'

/** Installs packages of Debian or Ubuntu, which only root can. Answers whether that worked. */
export function installPackages(...names) {
  return (
    process.getuid?.() === 0 &&
    runInstaller('apt-get', 'update') &&
    runInstaller('apt-get', 'install', '-y', ...names)
  )
}

/** Shows only its errors, and answers whether it succeeded. */
export function runInstaller(command, ...options) {
  const { status } = spawnSync(command, options, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
  return status === 0
}
