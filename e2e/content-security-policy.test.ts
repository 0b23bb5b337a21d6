import { expect, test } from '@playwright/test'
import { openSignedIn } from './people'

test('the policy of the build stops what was slipped into a page, and no script of the administrators', async ({
  page,
}) => {
  const stopped: string[] = []
  await page.exposeFunction('tellStopped', (rule: string) => stopped.push(rule))
  await page.addInitScript(() =>
    addEventListener('securitypolicyviolation', ({ violatedDirective }) =>
      Object(window).tellStopped(violatedDirective),
    ),
  )
  await openSignedIn(page)
  await expect(page.getByRole('main')).toBeVisible()
  // As their layers run: in a worker made of text, which imports the module beside the page.
  const helpers = await page.evaluate(() => {
    const code = `import(${JSON.stringify(new URL('helpers.js', location.href).href)})
      .then(({ fns }) => postMessage(typeof fns))`
    const text = new Blob([code], { type: 'text/javascript' })
    const worker = new Worker(URL.createObjectURL(text), { type: 'module' })
    return new Promise((resolve) => (worker.onmessage = ({ data }) => resolve(data)))
  })
  expect(helpers).toBe('object')
  expect(stopped).toEqual([])

  await page.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<img src="x" onerror="document.title = 1">')
  })
  await expect.poll(() => stopped).toEqual(['script-src-attr'])
})

test('the policy lets a form lead to a booking server at another address', async ({ page }) => {
  const action = 'https://booking.example.com/scheduler.aspx'
  await page.route(action, (route) => route.fulfill({ body: 'The classic site' }))
  await page.goto('')
  await page.evaluate((action) => {
    const form = Object.assign(document.createElement('form'), { method: 'post', action })
    document.body.appendChild(form).submit()
  }, action)
  await expect(page.getByText('The classic site')).toBeVisible()
})
