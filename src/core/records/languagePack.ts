/** Translations by key, possibly nested. */
export interface TextTree {
  [key: string]: string | TextTree
}

export interface Language {
  languageid: string
  name: string
  enabled: boolean
}

/** One namespace of texts, under the namespace's name. */
export type LanguagePack = Record<string, TextTree | string | undefined> & { languageid?: string }
