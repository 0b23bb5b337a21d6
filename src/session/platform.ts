interface NativeBridge {
  getPlatform(): string
}

/** "ios" or "android" in the phone app, whose bridge is there from the start, and else "web". */
export function readPlatform() {
  const { Capacitor } = globalThis as { Capacitor?: NativeBridge }
  return Capacitor?.getPlatform() ?? 'web'
}

/** Whether this is the iPhone's own browser, and not another that has to look like it. */
export function readIsIosSafari({ userAgent } = navigator) {
  return (
    /iPad|iPhone|iPod/.test(userAgent) &&
    userAgent.includes('Safari') &&
    !/Chrome|Chromium|Edg|Brave|Vivaldi|OPR|SamsungBrowser/.test(userAgent)
  )
}
