// One journey in WebKit, the engine of every iPhone: npm run test:webkit.
import { spawnSync } from 'node:child_process'
import { runnerImport } from 'vite'
import { root } from './importSource.mjs'
import { installPackages } from './install.mjs'

const { findCommand } = (await runnerImport(`${root}tools/findCommand.ts`)).module
const packages = ['webkit2gtk-driver', 'xvfb', 'xauth', 'dbus-x11', 'libgl1-mesa-dri']
const commands = ['WebKitWebDriver', 'xvfb-run', 'xauth', 'dbus-launch']
const missing = () => commands.filter((name) => !findCommand(name))

if (missing().length) {
  console.log(`Not found: ${missing().join(', ')}. Trying to install WebKitGTK.`)
  installPackages(...packages)
}
if (missing().length) {
  console.error(`The journey in WebKit did not run: WebKitGTK could not be installed here.
It exists for Linux only. On Debian or Ubuntu: sudo apt-get install ${packages.join(' ')}`)
  process.exit(1)
}

const { status } = spawnSync('npx', ['--no-install', 'playwright', 'test', '-c', 'e2e/webkit'], {
  cwd: root,
  stdio: 'inherit',
})
process.exit(status ?? 1)
