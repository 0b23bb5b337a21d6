import { Fields, parseJson } from './endpoint'
import type { DemoServer } from './server'

export const origin = 'http://localhost:8080'

/** Sends a request as the client would, and returns the status and the parsed body. */
export async function ask(
  server: Pick<DemoServer, 'fetch'>,
  path: string,
  options: RequestInit = {},
) {
  const response = await server.fetch(new Request(`${origin}/${path}`, options))
  const text = await response.text()
  const answer = parseJson(text)
  return { status: response.status, headers: response.headers, answer, body: new Fields(answer) }
}

export function post(
  server: Pick<DemoServer, 'fetch'>,
  path: string,
  body: object,
  headers?: HeadersInit,
) {
  return ask(server, path, { method: 'POST', body: JSON.stringify(body), headers })
}

/** Signs a user in, and returns `get` and `post` functions that send their token. */
export async function signIn(
  server: Pick<DemoServer, 'fetch'>,
  name: 'employee' | 'scheduler' | 'admin',
  dbtoken = 'demo',
) {
  const { body } = await post(server, 'Services/UsersWS.svc/Login', {
    dbtoken,
    usernameOrEmail: `${name}@demo.example`,
    password: 'demo',
  })
  const headers = { auth_token: body.text('logintoken') }
  return {
    id: body.number('userid'),
    token: headers.auth_token,
    get: (path: string) => ask(server, path, { headers }),
    post: (path: string, fields: object = {}, more: object = {}) =>
      post(server, path, fields, { ...headers, ...more }),
  }
}
