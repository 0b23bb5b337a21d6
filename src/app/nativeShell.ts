import { App } from '@capacitor/app'
import { registerPlugin } from '@capacitor/core'

const SplashScreen = registerPlugin<{ hide: () => Promise<void> }>('SplashScreen')

/** Takes the phone's screen over from the shell. */
export async function takeOverScreen() {
  // With a listener, the back button does nothing by itself: screens have their own ways back.
  await Promise.all([SplashScreen.hide(), App.addListener('backButton', () => {})])
}

/** Tells each link that opens the phone app while it runs. */
export async function onAppLink(open: (url: string) => void) {
  await App.addListener('appUrlOpen', ({ url }) => {
    // The shell goes on only when this has returned.
    if (url) setTimeout(() => open(url))
  })
}
