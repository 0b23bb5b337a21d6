// Set-up of the tests that run in a page: the application's style, so that what is hidden is hidden.
import '@/ui/theme.css'
