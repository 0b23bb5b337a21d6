import { isKnownServer } from './servers'
import { readSignOnReturn, type SignOnReturn } from './signOnReturn'

/** Opens the sign-on page outside the phone app; false if the platform blocks the window. */
export function openSignOnWindow(address: string) {
  const opened = window.open(address)
  if (opened) opened.opener = null
  return !!opened
}

/** Waits for the link by which the browser hands the sign-on return to the phone app. */
export async function awaitSignOnLink(signal: AbortSignal): Promise<SignOnReturn> {
  const { App } = await import('@capacitor/app')
  let stopListening = () => {}
  try {
    return await new Promise<SignOnReturn>((resolve, reject) => {
      const handle = App.addListener('appUrlOpen', ({ url }) => {
        const found = readSignOnReturn(url ?? '', false)
        if (found && isKnownServer(found.oauthurl)) resolve(found)
        else reject(new Error('This link brings no sign-on'))
      })
      stopListening = () => void handle.then((listener) => listener.remove())
      signal.addEventListener('abort', () => reject(signal.reason))
    })
  } finally {
    stopListening()
  }
}
