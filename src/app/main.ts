// First, since creating the router rewrites the page's address.
import '@/core/launchAddress'
import '@/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { provideHost } from '@/core/host'
import { useAuthkitStore } from '@/session/authkitStore'
import App from './App.vue'
import { openFirstPage } from './openFirstPage'
import { router } from './router'

provideHost({ authkit: useAuthkitStore })
const app = createApp(App).use(createPinia()).use(router)
openFirstPage()
app.mount('#app')
