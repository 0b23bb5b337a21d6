import { recognise } from '@/core/navigation'
import { HOSTDOMAIN } from '@/core/server/hostDomain'

/** Anybody can print a code, so it opens only pages that show something and change nothing. */
const pagesToSee = [
  'authenticated.agenda',
  'authenticated.week-view',
  'authenticated.live-view',
  'authenticated.scheduler',
  'authenticated.reservation-summary',
]

/** The page that a code of the organisation's own server leads to. */
export function pageOfCode(text: string) {
  if (!URL.canParse(text)) return undefined
  const { origin, hash } = new URL(text)
  if (origin !== (HOSTDOMAIN.value || location.origin)) return undefined
  const page = recognise(hash.slice(1))
  return page && pagesToSee.includes(String(page.name)) ? page : undefined
}
