import { useIntlStore } from '@/session/intlStore'

/** The application's entry pages, and the helper module in the same directory. */
const startPages = ['teams.html', 'index.html']
const helperModule = 'helpers.js'

/**
 * Wraps a script in a worker's source code. The script gets `require`, the helper module's most
 * used exports, and each of `values` as a constant of that name.
 */
export function workerFrame(code: string, values: Record<string, unknown>) {
  const constants = Object.entries(values).map(
    // Stringified twice, so that nothing in a value can be run as code.
    ([name, value]) => `const ${name} = JSON.parse(${literal(JSON.stringify(value ?? null))})`,
  )
  const failure = literal(useIntlStore().t('chat.invalid-value'))
  return `
addEventListener('message', async ({ data: { base_url } }) => {
  const address = new URL(base_url)
  for (const page of ${literal(startPages)}) address.pathname = address.pathname.replace(page, '')
  address.pathname = address.pathname.replace(/\\/?$/, '/${helperModule}')
  address.hash = ''
  globalThis.require = async (name) => (name === 'base_helpers' ? import(address.href) : {})
  try {
    const { fns, DYNAMIC_OPTIONS_WIDGET_TYPES, LINKS } = await require('base_helpers')
    ${constants.join('\n')}
    await (async () => {
${code}
    })()
  } catch (error) {
    console.error(error)
    postMessage({ type: 'reject', value: JSON.stringify({ message: ${failure}, error }) })
  }
}, { once: true })
`
}

function literal(value: unknown) {
  return JSON.stringify(value)
}
