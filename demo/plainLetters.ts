const letters: Record<string, string> = { ł: 'l', ø: 'o', æ: 'ae', ð: 'd', ı: 'i' }

/** Words as they are searched for and stand in addresses: "Zoë Ångström" becomes "zoe-angstrom". */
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
