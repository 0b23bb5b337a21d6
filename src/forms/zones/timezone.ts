/** One zone of the server's list, which knows zones by codes of its own. */
export interface Timezone {
  code: string
  ianacode: string
  /** Hours ahead of UTC. */
  offset: number
  /** The short name on screen. */
  standardcode: string
  /** Further names under which the zone is known. */
  othercodes: string[]
  description: string
  disabled: boolean
}

/** IANA names by zone code, as the settings keep them. */
export type ZoneMap = Readonly<Record<string, string | null | undefined>>
