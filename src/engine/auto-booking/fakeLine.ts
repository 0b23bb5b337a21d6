import { vi } from 'vitest'

type Event = [name: string, ...values: unknown[]]

let heard: Event[] = []
let answer: (event: Event) => Event[] = () => []
let current: FakeSocket | undefined

/** A WebSocket that speaks just enough of the socket.io protocol. */
class FakeSocket {
  binaryType = ''
  onopen?: () => void
  onmessage?: (message: { data: string }) => void
  onclose?: (event: { code: number }) => void

  constructor() {
    // oxlint-disable-next-line typescript/no-this-alias
    current = this
    setTimeout(() => {
      this.onopen?.()
      const greeting = { sid: 'a', upgrades: [], pingInterval: 1e9, pingTimeout: 1e9 }
      this.onmessage?.({ data: `0${JSON.stringify(greeting)}` })
    })
  }

  send(text: string) {
    if (text.startsWith('40')) setTimeout(() => this.onmessage?.({ data: '40{"sid":"b"}' }))
    if (!text.startsWith('42')) return
    const event: Event = JSON.parse(text.slice(2))
    heard.push(event)
    for (const news of answer(event)) setTimeout(() => this.tell(news))
  }

  tell(event: Event) {
    this.onmessage?.({ data: `42${JSON.stringify(event)}` })
  }

  close(code = 1000) {
    heard.push(['close'])
    this.onclose?.({ code })
  }
}

/**
 * For tests: replaces the browser's WebSocket. Each event from the client is recorded in `heard`
 * and answered with the events that `answerWith` returns.
 */
export function fakeLine(answerWith: (event: Event) => Event[]) {
  heard = []
  answer = answerWith
  vi.stubGlobal('WebSocket', FakeSocket)
  return {
    heard,
    tell: (...event: Event) => current?.tell(event),
    drop: () => current?.close(1006),
  }
}
