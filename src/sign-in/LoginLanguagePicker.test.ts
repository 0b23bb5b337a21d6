import { expect, test } from 'vitest'
import { serve, show } from '@/core/testing'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import LoginLanguagePicker from './LoginLanguagePicker.vue'

test('the last chosen language stays when the answer to an earlier choice comes late', async () => {
  let answerGerman = () => {}
  const isAnswered = new Promise<void>((resolve) => (answerGerman = resolve))
  const asked = serve(
    'getlanguagepacknoauth',
    async ({ body }: { body: { languageid: string } }) => {
      if (body.languageid === 'de') await isAnswered
      return { languageid: body.languageid, login: { 'select-lang': `in ${body.languageid}` } }
    },
  )
  const picker = await show(LoginLanguagePicker)
  useAuthkitStore().preloginData = { Token: 'demo' }
  const button = picker.getByRole('button').first()
  for (const name of ['Deutsch', 'Français']) {
    await button.click()
    await picker.getByRole('button', { name, exact: true }).last().click()
  }
  await expect.element(button).toHaveTextContent('in fr Français')
  answerGerman()
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(asked).toHaveLength(2)
  await expect.element(button).toHaveTextContent('in fr Français')
})
