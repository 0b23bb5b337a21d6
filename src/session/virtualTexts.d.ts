/** Made by tools/textsPlugin.ts from the files of `texts/`. */
declare module 'virtual:texts' {
  export const loaders: Record<string, () => Promise<{ texts: Record<string, string> }>>
}
