import { expect, test } from 'vitest'
import { useOperationHandlerStore } from './operationHandlerStore'

test('the screen is blocked until the last operation ends', () => {
  const operations = useOperationHandlerStore()
  operations.startOperation('A')
  operations.startOperation('B', 'login', 'Signing in')
  operations.startOperation('A')
  operations.successOperation('unknown')
  operations.successOperation('A')
  expect(operations.isBusy).toBe(true)
  expect(operations.loadingType).toBe('login')
  operations.successOperation('B')
  expect(operations.isBusy).toBe(false)
})

test('the first failure stays until it is decided, and ends what was running', () => {
  const operations = useOperationHandlerStore()
  const failure = (title: string) => ({ title, errorObj: {}, buttons: [] })
  operations.startOperation('A')
  operations.failOperation(failure('First'))
  operations.failOperation(failure('Second'))
  operations.startOperation('B')
  operations.successOperation('A')
  expect(operations.isBusy).toBe(false)
  expect(operations.error?.title).toBe('First')
  operations.startOperation('C')
  operations.errorRecoveryOperation()
  expect([operations.isError, operations.isBusy]).toEqual([false, false])
})

test('what a sign-out has cancelled is not told on the sign-in page', () => {
  const operations = useOperationHandlerStore()
  const errorObj = { type: 'VX3.LoginRequiredException' }
  operations.failOperation({ title: 'Not loaded', errorObj, buttons: [] })
  expect(operations.isError).toBe(false)
})
