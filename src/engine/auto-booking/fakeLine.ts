import { vi } from 'vitest'

type Event = [name: string, ...values: unknown[]]

let heard: Event[] = []
let answer: (event: Event) => Event[] = () => []
let current: FakeSocket | undefined

/** Speaks the protocol that the client of the planning expects below its events. */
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
 * For tests: takes the place of the browser's web sockets. What the client sends is answered with
 * the events that `answerWith` gives, and can be looked at in `heard`.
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
