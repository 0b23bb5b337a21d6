import { check, looseObject, nonEmpty, nullish, pipe, string, trim } from 'valibot'
import type { UserRecord } from '@/core/records/people/user'
import { emailValidatorRegex } from '@/ui/fields/regexValidation'

/** What is asked of somebody from outside; `email-…` and `phone-…` hold their further addresses. */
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

/** An address is checked only where there is one. */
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

/** The further addresses or numbers of a contact that is being changed. */
export function furtherOf(contact: UserRecord | undefined, kind: 'email' | 'phone') {
  if (kind === 'email')
    return (contact?.emails ?? []).flatMap(({ email }) => (email === contact?.email ? [] : email))
  return (contact?.numbers ?? []).flatMap(({ number }) =>
    number === contact?.number ? [] : number,
  )
}

/** Also where only its id came: the contact must not be saved without it. */
export function organisationOf({ organisation, organisationid }: UserRecord = {}) {
  const id = organisation?.id || organisationid
  return id ? { id, name: organisation?.Name || organisation?.name || '' } : undefined
}
