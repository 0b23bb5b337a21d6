// First, since creating the router rewrites the page's address.
import { launchAddress } from '@/core/launchAddress'
import '@/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { provideHost } from '@/core/host'
import { fetchPage } from '@/core/navigation'
import { useAuthkitStore } from '@/session/authkitStore'
import { loadMessageLibrary } from '@/session/messages'
import App from './App.vue'
import { useAppMobileStore } from './appMobileStore'
import { router } from './router'

provideHost({ authkit: useAuthkitStore, app: useAppMobileStore })
const app = createApp(App).use(createPinia())
// The gallery is looked at without signing in.
if (!import.meta.env.DEV || !launchAddress.route.startsWith('/gallery')) useAppMobileStore().start()
app.use(router).mount('#app')

// Who has been here before is most likely signed in, and asking the server about that comes first.
// Others first need the sign-in page.
if (localStorage.getItem('dbtoken')) setTimeout(fetchAhead)
else
  void router
    .isReady()
    .finally(() => setTimeout(fetchAhead, 500))
    .catch(() => {})

async function fetchAhead() {
  try {
    await Promise.all([fetchPage('/'), loadMessageLibrary()])
  } catch (error) {
    console.warn('What comes after the sign-in is fetched again when it is needed', error)
  }
}
