interface NativeBridge {
  getPlatform(): string
}

/** "ios" or "android" in the phone app, whose native bridge exists from the start; else "web". */
export function readPlatform() {
  const { Capacitor } = globalThis as { Capacitor?: NativeBridge }
  return Capacitor?.getPlatform() ?? 'web'
}

/** Whether this is Safari on iOS, not another browser with "Safari" in its user agent. */
export function readIsIosSafari({ userAgent } = navigator) {
  return (
    /iPad|iPhone|iPod/.test(userAgent) &&
    userAgent.includes('Safari') &&
    !/Chrome|Chromium|Edg|Brave|Vivaldi|OPR|SamsungBrowser/.test(userAgent)
  )
}
