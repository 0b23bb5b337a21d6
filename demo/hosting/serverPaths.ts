/** Whether a path belongs to the booking server rather than to the client's own files. */
export function isServerPath(path: string) {
  return /^\/(services|webapi|listener|demo|oauthresp\.aspx|report\.aspx)(\/|$)/i.test(path)
}
