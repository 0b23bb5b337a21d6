import type { Plugin } from 'vite'

/** In WebKit and Firefox, `fetchBeforeImport` takes the place of Vite's preloading of scripts. */
export function repeatableImports(): Plugin {
  return {
    name: 'repeatable-imports',
    apply: 'build',
    config: () => ({
      build: {
        // Vite lists no dependencies for an import that needs only one file.
        modulePreload: { resolveDependencies: (file, files) => (files.length ? files : [file]) },
      },
    }),
    transform: {
      filter: { id: /vite\/preload-helper/ },
      handler(helper) {
        const exported = 'export const __vitePreload ='
        if (!helper.includes(exported)) throw new Error('Vite wraps imports in another way now')
        // Only Chromium has userAgentData. It retries failed imports itself, so it skips the wait.
        return `import { fetchBeforeImport } from '@/core/fetchBeforeImport'
          ${helper.replace(exported, 'const importNow =')}
          ${exported} navigator.userAgentData ? importNow : async (load, files = [], importer) => {
            await fetchBeforeImport(files, importer)
            return importNow(load, files.filter((file) => file.endsWith('.css')), importer)
          }`
      },
    },
  }
}
