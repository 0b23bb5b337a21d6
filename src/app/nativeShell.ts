import { App } from '@capacitor/app'
import { registerPlugin } from '@capacitor/core'

const SplashScreen = registerPlugin<{ hide: () => Promise<void> }>('SplashScreen')

/** Hides the native splash screen and disables the back button's default action. */
export async function takeOverScreen() {
  // Any listener turns the default off; screens have their own back buttons.
  await Promise.all([SplashScreen.hide(), App.addListener('backButton', () => {})])
}

/** Calls `open` with each link that opens the phone app while it is running. */
export async function onAppLink(open: (url: string) => void) {
  await App.addListener('appUrlOpen', ({ url }) => {
    // Deferred, because the native shell blocks until this listener returns.
    if (url) setTimeout(() => open(url))
  })
}
