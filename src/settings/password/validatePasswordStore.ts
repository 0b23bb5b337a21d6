import { defineStore } from 'pinia'
import { toBinaryFlags } from '@/core/bitmask'

interface Owner {
  userName?: string | null
  email?: string | null
}

type Rule = (password: string, owner: Owner) => boolean

/** In the order of the complexity setting's bits. All rules are case-sensitive. */
const rules: Rule[] = [
  (password) => /[a-z]/.test(password),
  (password) => /[A-Z]/.test(password),
  (password) => /[0-9]/.test(password),
  (password) => /[\s`|~!@#$%^&*+=\-[\]\\';,/{}":<>?()._]/.test(password),
  (password, { userName }) => password !== userName,
  (password, { email }) => password !== email,
  (password, { userName }) => !sharesRun(password, userName),
  (password, { email }) => !sharesRun(password, email),
]

/** Tests new passwords against the rules that the organisation has chosen. */
export const useValidatePasswordStore = defineStore('validate-password', () => {
  function test(password: unknown, complexity: number | string, owner: Owner) {
    const isEnabled = toBinaryFlags(Number(complexity), rules.length).toReversed()
    const validations = rules.map((_, rule) => !isEnabled[rule] || validate(password, rule, owner))
    return { isValid: validations.every(Boolean), validations }
  }

  function validate(password: unknown, rule: number, owner: Owner) {
    return typeof password === 'string' && rules[rule](password, owner)
  }

  return { test, validate }
})

/** Whether the password contains three consecutive characters of the name. */
function sharesRun(password: string, name?: string | null) {
  const text = name ?? ''
  return Array.from({ length: Math.max(text.length - 2, 0) }, (_, start) =>
    text.slice(start, start + 3),
  ).some((run) => password.includes(run))
}
