import { beforeEach, expect, test } from 'vitest'
import { resetCaches } from '@/core/caches/cacheResets'
import { serve, type AskedRequest } from '@/core/testing'
import { useIntlStore } from './intlStore'

let intl: ReturnType<typeof useIntlStore>

beforeEach(() => {
  intl = useIntlStore()
})

test.each<[text: string, values: Record<string, unknown>, shown: string]>([
  ["The room's ready", {}, "The room's ready"],
  ["It''s {name}''s desk", { name: 'Mira' }, "It's Mira's desk"],
  ['<b>{count}</b> @ {place}', { count: 3, place: '' }, '<b>3</b> @ '],
  ['{count, plural, one {# desk} other {# desks}} free', { count: 2 }, '2 desks free'],
  ["Write '{name}'", {}, 'Write {name}'],
  ['{broken, plural, one {', {}, '{broken, plural, one {'],
])('shows %s', (text, values, shown) => {
  intl.addTranslations({ a: { 'b.c': text } })
  expect(intl.t('a.b.c', values)).toBe(shown)
})

test('names a key that no language has, and falls back to another language', () => {
  intl.addTranslations({ 'a.b': 'Hallo' }, 'de')
  expect(intl.t('a.b')).toBe('Hallo')
  expect(intl.t('a.nothing')).toContain('a.nothing')
})

test.each([
  ['fr-ca', 'fr-ca'],
  ['en', 'en'],
  ['xx', 'en'],
  [undefined, 'en'],
])('before the server has told its languages, %s gives %s', (wanted, given) => {
  expect(intl.getLocale(wanted)).toBe(given)
})

test('the last chosen login language wins, whichever answer comes first', async () => {
  let answerGerman = () => {}
  serve('translations/de/login.json', async () => {
    await new Promise<void>((resolve) => (answerGerman = resolve))
    return { login: { title: 'Anmelden' } }
  })
  serve('translations/fr/login.json', { login: { title: 'Connexion' } })
  const german = intl.loadDefaultLoginTranslations('de')
  await intl.loadDefaultLoginTranslations('fr')
  answerGerman()
  await german
  expect(intl.primaryLocale).toBe('fr')
  expect(intl.t('login.title')).toBe('Connexion')
  expect(document.documentElement.lang).toBe('fr')
})

const own = { 'login.title': 'Connexion' }
test.each([
  [
    'those of the organisation',
    { languageid: 'fr-CA', login: { title: 'Bonjour' } },
    'fr',
    'Bonjour',
  ],
  [
    'our own where it answers in English',
    { languageid: 'en', login: { title: 'Hi' } },
    'fr',
    'Connexion',
  ],
  ['our own where it has none', { languageid: 'fr', login: {} }, 'fr', 'Connexion'],
  ['our own where it answers nothing', undefined, 'fr', 'Connexion'],
  ['the former ones after a failure', 503, 'en', 'Sign in'],
])('the texts in the language chosen beside the password: %s', async (_, answer, locale, title) => {
  serve('translations/login.json', { 'login.title': 'Sign in' })
  serve('translations/fr/login.json', own)
  await intl.loadDefaultLoginTranslations('en')
  serve('getlanguagepacknoauth', answer)
  await intl.loadDbLoginTranslations('fr').catch(() => {})
  expect(intl.primaryLocale).toBe(locale)
  expect(intl.t('login.title')).toBe(title)
})

test('the language chosen before the organisation was known stays', async () => {
  serve('translations/fr/login.json', own)
  const asked = serve('getlanguagepacknoauth', { languageid: 'en', login: { title: 'Hi' } })
  await intl.loadDefaultLoginTranslations('fr')
  await intl.loadDbLoginTranslations()
  expect(asked[0].body).toMatchObject({ languageid: 'fr' })
  expect(intl.t('login.title')).toBe('Connexion')
})

test('the client’s own texts are there in the person’s language, beneath the server’s', async () => {
  const [unknown, changed] = ['mobile.agenda.load-fail', 'mobile.agenda.load-fail-message']
  serve('getlanguagepack', {
    mobile: { 'agenda.load-fail-message': 'Zur Agenda' },
    languageid: 'de-AT',
  })
  await intl.loadAuthenticatedTranslations('de', ['mobile'])
  expect(intl.t(unknown)).toBe('Dein Tag konnte nicht geladen werden')
  expect(intl.t(changed)).toBe('Zur Agenda')
})

test('packs bring the language, and date patterns in the letters of the formatters', async () => {
  const patterns = { t: 'h:mm tt', D: 'dddd, MMMM d, yyyy', d: 'ddd' }
  serve('getlanguagepack', ({ url }: AskedRequest) =>
    url.includes('km=culture')
      ? { culture: { calendars: { standard: { patterns } } }, languageid: 'ar' }
      : 500,
  )
  await intl.loadAuthenticatedTranslations('ar', ['common', 'culture'])
  expect(intl.primaryLocale).toBe('ar')
  await expect.poll(() => document.documentElement.dir).toBe('rtl')
  expect(intl.strings).toMatchObject({ timePattern: 'h:mm a', datePattern: 'ddd' })
  expect(intl.t('culture.calendars.standard.patterns.D')).toBe('EEEE, MMMM d, yyyy')
})

test('texts whose answer was lost are asked for once more, unless that took long already', async () => {
  const answer = { chat: { title: 'Chat' }, languageid: 'en' }
  serve('getlanguagepack', 503, answer)
  await intl.loadAuthenticatedTranslations('en', ['chat'])
  expect(intl.t('chat.title')).toBe('Chat')

  const isLate = () => Promise.reject(new DOMException('Late', 'TimeoutError'))
  const asked = serve('getlanguagepack', isLate, answer)
  await expect(intl.loadAuthenticatedTranslations('en', ['chat'])).rejects.toThrow()
  expect(asked).toHaveLength(1)
})

test('texts that arrive after a sign-out or another language are dropped', async () => {
  let answer = () => {}
  const isAsked = new Promise<void>((resolve) => (answer = resolve))
  serve('getlanguagepack', async ({ url }: AskedRequest) => {
    const language = new URL(url, location.href).searchParams.get('l')
    if (language === 'de') await isAsked
    return { chat: { title: `chat in ${language}` }, languageid: language }
  })
  const late = [
    intl.loadAuthenticatedTranslations('de', ['chat']),
    intl.loadLaterTranslations('de', ['chat']),
  ]
  resetCaches(['intl'])
  await intl.loadAuthenticatedTranslations('fr', ['chat'])
  answer()
  await Promise.all(late)
  expect(intl.primaryLocale).toBe('fr')
  expect(intl.t('chat.title')).toBe('chat in fr')
  expect(intl.t('mobile.agenda.load-fail')).toContain('journée')
})
