// Set-up of the tests that run in a page: the application's style, so that what is hidden is hidden,
// and the English texts of the client and of the demo organisation.
import { vi } from 'vitest'
import '@/ui/theme.css'
import { freshServicesHooks } from '@/core/testing'
import { useIntlStore } from '@/session/intlStore'
import { fetchOwnTexts } from '@/session/ownTexts'
import { flattenTexts } from '@/session/messages'

const packs = import.meta.glob<object>('../demo/texts/en/*.json', {
  eager: true,
  import: 'default',
})
const texts = flattenTexts(
  Object.fromEntries(
    Object.entries(packs).map(([file, pack]) => [file.replace(/^.*\/|\.json$/g, ''), pack]),
  ),
)

const ownTexts = await fetchOwnTexts('en')
freshServicesHooks.push(() => useIntlStore().addTranslations({ ...ownTexts, ...texts }))

// The default timeout of one second can be too short on a busy machine.
const { waitFor } = vi
vi.waitFor = (check, options = 10_000) => waitFor(check, options)
