import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

/** The first file on the PATH that has one of these names and can be run. */
export function findCommand(...names: string[]): string | undefined {
  return (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)))
    .find(isExecutable)
}

function isExecutable(file: string) {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}
