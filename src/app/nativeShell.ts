import { App } from '@capacitor/app'
import { registerPlugin } from '@capacitor/core'

const SplashScreen = registerPlugin<{ hide: () => Promise<void> }>('SplashScreen')

/** Tells each link that opens the phone app while it runs. */
export async function onAppLink(open: (url: string) => void) {
  await App.addListener('appUrlOpen', ({ url }) => {
    // The shell goes on only when this has returned.
    if (url) setTimeout(() => open(url))
  })
}

/** With a listener, the phone's back button does nothing: screens have their own ways back. */
export async function disableHardwareBack() {
  await App.addListener('backButton', () => {})
}

export async function hideSplashScreen() {
  await SplashScreen.hide()
}
