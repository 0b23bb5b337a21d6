import { expect, test, vi } from 'vitest'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { layerParameters } from './layerParameters'

function evaluate(...expressions: string[]) {
  const parameters = expressions.map((defaultvalue, index) => ({ id: `p${index}`, defaultvalue }))
  return layerParameters(parameters, new AbortController().signal)
}

test('each parameter has the value of its expression', async () => {
  expect(await evaluate()).toEqual({})
  expect(await evaluate('1', '"text"', '', '// none', '[reservation, 2]')).toEqual({
    p0: 1,
    p1: 'text',
    p2: undefined,
    p3: undefined,
    p4: [{}, 2],
  })
})

test('expressions reckon with dates and know who is signed in', async () => {
  useAuthkitStore().authData = { userid: 7 }
  const day = 'new Date(2024, 1, 15, 10, 30)'
  const values = await evaluate(
    `vx3.dateFunctions.startOfMonth(${day})`,
    `vx3.dateFunctions.endOfMonth(${day})`,
    `vx3.dateFunctions.endOfMonth(new Date(2024, 0, 31))`,
    `vx3.dateFunctions.date(${day})`,
    `vx3.dateFunctions.addDays(${day}, -15)`,
    `vx3.dateFunctions.addMinutes(${day}, 45)`,
    'vx3.loginService.userid + vx3.loginService.get()',
  )
  expect(Object.values(values)).toEqual([
    new Date(2024, 1, 1, 10, 30),
    new Date(2024, 1, 29, 10, 30),
    new Date(2024, 0, 31),
    new Date(2024, 1, 15),
    new Date(2024, 0, 31, 10, 30),
    new Date(2024, 1, 15, 11, 15),
    14,
  ])
})

test.for(['nothing.here', 'const', '() => 1'])('the expression %s fails', async (expression) => {
  const caught = vi.fn()
  addEventListener('error', caught)
  await expect(evaluate('1', expression)).rejects.toThrow()
  removeEventListener('error', caught)
  expect(caught).not.toHaveBeenCalled()
})
