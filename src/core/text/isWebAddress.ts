/** Whether an untrusted URL is http(s), rather than `javascript:` or another scheme. */
export function isWebAddress(address: string) {
  return URL.canParse(address) && /^https?:$/.test(new URL(address).protocol)
}
