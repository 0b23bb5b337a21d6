const letters: Record<string, string> = { ł: 'l', ø: 'o', æ: 'ae', ð: 'd', ı: 'i' }

/** Normalises text for searches and email addresses: "Zoë Ångström" becomes "zoe-angstrom". */
export function plainLetters(text: string) {
  return text
    .toLowerCase()
    .replace(/[łøæðı]/g, (letter) => letters[letter] ?? '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean)
    .join('-')
}
