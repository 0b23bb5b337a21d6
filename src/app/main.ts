// First, since creating the router rewrites the page's address.
import { launchAddress } from '@/core/launchAddress'
import '@/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { provideHost } from '@/core/host'
import { fetchPage } from '@/core/navigation'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useGuiStore } from '@/ui/guiStore'
import App from './App.vue'
import { useAppMobileStore } from './start-up/appMobileStore'
import { router } from './routes/router'

provideHost({ authkit: useAuthkitStore, app: useAppMobileStore })
const app = createApp(App).use(createPinia())
measure()
window.addEventListener('resize', measure)
// The gallery needs no sign-in.
if (!import.meta.env.DEV || !launchAddress.route.startsWith('/gallery')) useAppMobileStore().start()
app.use(router)

// Mounting replaces the placeholder of `index.html`, so wait for the first route, up to 300 ms. Not
// awaited: browsers take much longer to run a script with a top-level await.
const isReady = router.isReady().catch(() => {})
const isWaiting = new Promise((resolve) => setTimeout(resolve, 300))
void Promise.race([isReady, isWaiting]).then(() => app.mount('#app'))

// Prefetch the signed-in code. Returning users are probably signed in, so only the session check
// goes first; others need the sign-in page first.
if (localStorage.getItem('dbtoken')) setTimeout(fetchAhead)
else void isReady.then(() => setTimeout(fetchAhead, 500))

function measure() {
  const { clientHeight } = document.documentElement
  // The width inside the safe area.
  const clientWidth = document.getElementById('app')?.clientWidth ?? 0
  // Text of double size needs a page of double width: a tablet then shows what fits a phone.
  const textScale = parseFloat(getComputedStyle(document.documentElement).fontSize) / 16
  useGuiStore().updateContainer(clientWidth / textScale, clientHeight)
}

async function fetchAhead() {
  try {
    await fetchPage('/')
  } catch (error) {
    console.warn('What comes after the sign-in is fetched again when it is needed', error)
  }
}
