/** Whether an address from elsewhere is that of a web page, and no script or other program. */
export function isWebAddress(address: string) {
  return URL.canParse(address) && /^https?:$/.test(new URL(address).protocol)
}
