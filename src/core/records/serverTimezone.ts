/** A zone by the server's own code, with the name that browsers know. */
export interface ServerTimezone {
  code: string
  ianacode: string
  standardcode: string
  othercodes: string[]
  description: string
  /** Hours east of UTC, without summer time. */
  offset: number
  disabled: boolean
}
