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
// The gallery is looked at without signing in.
if (!import.meta.env.DEV || !launchAddress.route.startsWith('/gallery')) useAppMobileStore().start()
app.use(router)

// What the start page has painted stays until there is a page, or something to tell about the wait.
// Not awaited here: browsers take much longer over a script that waits at its top level.
const isReady = router.isReady().catch(() => {})
const isWaiting = new Promise((resolve) => setTimeout(resolve, 300))
void Promise.race([isReady, isWaiting]).then(() => app.mount('#app'))

// Who has been here before is most likely signed in, and asking the server about that comes first.
// Others first need the sign-in page.
if (localStorage.getItem('dbtoken')) setTimeout(fetchAhead)
else void isReady.then(() => setTimeout(fetchAhead, 500))

function measure() {
  const { clientHeight } = document.documentElement
  // Without what a phone on its side keeps for its camera.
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
