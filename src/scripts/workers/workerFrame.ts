import { useIntlStore } from '@/session/intlStore'

/** The pages that the application can start from, and the module that lies beside them. */
const startPages = ['teams.html', 'index.html']
const helperModule = 'helpers.js'

/**
 * The text of a worker around a script. The script finds `require`, what it mostly needs of the
 * helper module, and each of `values` as a constant of that name.
 */
export function workerFrame(code: string, values: Record<string, unknown>) {
  const constants = Object.entries(values).map(
    // A literal in a literal: nothing within a value can become code.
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
