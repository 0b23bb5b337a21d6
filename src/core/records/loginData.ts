/** The server's response to a successful login or token validation. */
export interface LoginData {
  logintoken: string
  dbtoken: string
  userid: number
  databaseid: number | string
  username: string
  /** Group 1 are the administrators, group 3 may use the scheduler. */
  groupids?: number[]
  timezonecode?: string
  /** The older name of `timezonecode`. */
  timezone?: string
  language: string
  profile_hash?: string
  /** The server to use for all further requests. */
  preferredEntryUrl?: string
  trackingtoken?: string
  trackingurl?: string
}

/** The result of looking up an entry domain or e-mail address before sign-in. */
export interface PreloginData {
  Token?: string
  Email?: string
  /** Present when single sign-on is available. */
  Tenant?: string
  alwaysusesso?: boolean
  PreferredEntryUrl?: string
}

export interface LogoutAnswer {
  /** The server has ended the single sign-on session as well. */
  ssoterminated?: boolean
  logouturl?: string
}

export interface PanelRegistration {
  authcode: string
  hmac: string
  hmac2: string
  hmac3: string
  dbtoken: string
  preferredentryurl?: string
}
