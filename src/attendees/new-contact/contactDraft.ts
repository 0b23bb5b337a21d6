import { check, looseObject, nonEmpty, nullish, pipe, string, trim } from 'valibot'
import type { UserRecord } from '@/core/records/people/user'
import { emailValidatorRegex } from '@/ui/fields/regexValidation'

/** The contact form's values; `email-…` and `phone-…` hold additional addresses and numbers. */
export interface ContactDraft {
  name: string
  email: string
  phone: string
  [further: `${'email' | 'phone'}-${number}`]: string | null
}

export type FurtherField = keyof ContactDraft & `${string}-${number}`

export function isEmail(text: string) {
  return text.toLowerCase().match(emailValidatorRegex)?.[0] === text.toLowerCase()
}

/** Email addresses are optional, and validated only when filled in. */
export function contactSchema(
  emailFields: readonly string[],
  messages: { nameIsRequired: string; emailNotValid: string },
) {
  const address = nullish(
    pipe(
      string(),
      trim(),
      check((text) => !text || isEmail(text), messages.emailNotValid),
    ),
  )
  return looseObject({
    name: pipe(string(), trim(), nonEmpty(messages.nameIsRequired)),
    ...Object.fromEntries(['email', ...emailFields].map((name) => [name, address])),
  })
}

/** An existing contact's email addresses or phone numbers, without the primary one. */
export function furtherOf(contact: UserRecord | undefined, kind: 'email' | 'phone') {
  if (kind === 'email')
    return (contact?.emails ?? []).flatMap(({ email }) => (email === contact?.email ? [] : email))
  return (contact?.numbers ?? []).flatMap(({ number }) =>
    number === contact?.number ? [] : number,
  )
}

/** Also when the record has only the organisation's id, so that saving doesn't drop it. */
export function organisationOf({ organisation, organisationid }: UserRecord = {}) {
  const id = organisation?.id || organisationid
  return id ? { id, name: organisation?.Name || organisation?.name || '' } : undefined
}
