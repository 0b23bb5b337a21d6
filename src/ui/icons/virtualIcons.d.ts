/** Made by tools/iconsPlugin.ts. */
declare module 'virtual:icons' {
  export const outlines: Record<string, string>
}

declare module 'virtual:icon-loaders' {
  export const loaders: Record<string, () => Promise<{ d: string }>>
}
