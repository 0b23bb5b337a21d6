/** A time zone with the server's own code and its IANA name. */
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
