import { expect, test } from '@playwright/test'

test('somebody who agrees in the phone app is checked in by arriving', async ({ page }) => {
  const questions: string[] = []
  page.on('dialog', async (dialog) => {
    questions.push(dialog.message())
    await dialog.accept()
  })
  await page.goto('/demo/phone')
  const phone = page.frameLocator('iframe')
  await phone.getByLabel('Organisation or email').fill('demo')
  await phone.getByRole('button', { name: 'Continue' }).click()
  await phone.getByLabel('Email', { exact: true }).fill('scheduler@demo.example')
  await phone.getByLabel('Password').fill('demo')
  await phone.getByRole('button', { name: 'Sign in', exact: true }).click()

  await phone.getByRole('button', { name: 'Allow location and notifications' }).click()
  await expect(phone.getByText('Automatic check-in is on')).toBeVisible()
  expect(questions).toHaveLength(2)

  await page.getByRole('button', { name: 'Arrive' }).click()
  const notice = page.getByRole('log').getByRole('listitem')
  await expect(notice).toContainText('Automatic check-in')
  const [, place = ''] = (await notice.innerText()).split(') - ')
  const entry = phone.getByRole('article').filter({ hasText: place })
  await expect(entry).toContainText('Checked in', { timeout: 30_000 })

  await phone.getByRole('button', { name: 'Account' }).click()
  await phone.getByRole('button', { name: 'Sign out' }).click()
  await page.getByRole('button', { name: 'Arrive' }).click()
  await expect(notice.first()).toContainText('Nobody uses automatic check-in')
})
