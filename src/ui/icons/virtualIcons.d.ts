/** Made by tools/iconsPlugin.ts. */
declare module 'virtual:first-icons' {
  export const outlines: Record<string, string>
}

declare module 'virtual:everyday-icons' {
  export const outlines: Record<string, string>
}

declare module 'virtual:icon-loaders' {
  // Calling a loader starts the import; `d` is the path data that `loadOutline` stores.
  export const loaders: Record<string, () => Promise<{ d: string }>>
}
