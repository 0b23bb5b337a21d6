/** The server's feature flags. They arrive as strings, some of which hold JSON. */
export interface FeatureFlags {
  'FF-location-prompt'?: LocationPrompt
  'FF-privacy-notice'?: PrivacyNotice
  'FF-layer-in-worldview': unknown[]
  'FF-excluded-rules': unknown
  /** CDN URLs by request path; true means the server's default CDN host. */
  'FF-use-cdn'?: Record<string, true | string>
  [flag: `FF-${string}`]: unknown
}

/** The prompt to choose places, keyed by language; English is the fallback. */
export interface LocationPrompt {
  en: string
  'max-selection': number
  [language: string]: unknown
}

export interface PrivacyNotice {
  en: string
  url: string
  version?: number | string
  [language: string]: unknown
}

/** Invalid JSON in one flag gives that flag its fallback and doesn't affect the others. */
export function readFeatureFlags(sent: Record<string, string | null>): FeatureFlags {
  const {
    'FF-location-prompt': prompt,
    'FF-privacy-notice': notice,
    'FF-use-cdn': cdn,
    'FF-layer-in-worldview': layers,
    'FF-excluded-rules': rules,
    ...texts
  } = sent
  return {
    ...texts,
    ...(prompt && { 'FF-location-prompt': readLocationPrompt(prompt) }),
    ...(notice && readPrivacyNotice(notice)),
    ...(cdn && { 'FF-use-cdn': readContentHosts(cdn) }),
    'FF-layer-in-worldview': layers ? [decode(layers) ?? []].flat() : [],
    'FF-excluded-rules': rules ? (decode(rules) ?? []) : [],
  }
}

function readLocationPrompt(text: string): LocationPrompt {
  const value = decode(text)
  const prompt = isRecord(value) ? value : {}
  return {
    ...prompt,
    en: asText(prompt.en) || asText(value) || text,
    'max-selection': Number(prompt['max-selection']) || Infinity,
  }
}

function readPrivacyNotice(text: string) {
  const value = decode(text)
  if (!isRecord(value)) return {}
  const [en, url] = [asText(value.en), asText(value.url)]
  return en && url ? { 'FF-privacy-notice': { ...value, en, url } } : {}
}

function readContentHosts(text: string) {
  const value = decode(text)
  const hosts: Record<string, true | string> = {}
  for (const [path, host] of Object.entries(isRecord(value) ? value : {})) {
    if (host === true || typeof host === 'string') hosts[path] = host
  }
  return hosts
}

function decode(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

function asText(value: unknown) {
  return typeof value === 'string' ? value : ''
}
