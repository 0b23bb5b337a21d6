/** The verified e-mail address in a Teams sign-on token. */
export function jwtEmail(token: string): string | undefined {
  try {
    const payload = atob(token.split('.')[1].replaceAll('-', '+').replaceAll('_', '/'))
    const bytes = Uint8Array.from(payload, (character) => character.charCodeAt(0))
    return JSON.parse(new TextDecoder().decode(bytes)).verified_primary_email?.[0]
  } catch {
    return undefined
  }
}
