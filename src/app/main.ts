// First, since creating the router rewrites the page's address.
import '@/core/launchAddress'
import '@/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { router } from './router'

createApp(App).use(createPinia()).use(router).mount('#app')
