import { setImmediate } from 'node:timers/promises'
import type { LoadWhatsapp, WhatsappLibrary, WhatsappSocket } from '#packages/contracts'
import type { WhatsappLogout, WhatsappSend } from '../../types/index.ts'

export interface PlayedEvent {
  request: { socket: number; event: string; n: number }
  /** `event` is what its hearers get. */
  value: { event: unknown; user?: { id: string; name?: string } }
  /** Milliseconds since its socket was made. */
  since: number
  /** Marks it as played. */
  played(): void
}

export interface PlayWhatsappOptions {
  /** Those of one socket, in order. */
  events(socket: number): PlayedEvent[]
  /** What a send or sign-out comes to; an error is thrown. */
  ask(request: WhatsappSend | WhatsappLogout): Error | undefined
  /** Plays the wait before an event, which comes in its place among all other answers. */
  pass(ms: number, event: PlayedEvent): Promise<void>
}

/** A library whose sockets tell what was recorded. */
export function playWhatsApp(options: PlayWhatsappOptions): LoadWhatsapp {
  let sockets = 0
  const library: WhatsappLibrary = {
    DisconnectReason: { loggedOut: 401 },
    Browsers: { macOS: (app) => ['Mac OS', app, '14.4.1'] },
    sessionIn: async () => ({ state: {}, save: async () => {} }),
    makeSocket: () => playedSocket(sockets++, options),
  }
  return async () => library
}

function playedSocket(number: number, { events, ask, pass }: PlayWhatsappOptions): WhatsappSocket {
  const hearers: { event: string; hear(value: never): unknown }[] = []
  let isOver = false

  async function playEvents() {
    await setImmediate()
    let last = 0
    for (const next of events(number)) {
      const { request, value, since } = next
      if (isOver) return
      await pass(since - last, next)
      last = since
      if (isOver) return
      if (value.user) socket.user = value.user
      next.played()
      // Who begins to hear at an event misses it.
      for (const { event, hear } of [...hearers]) {
        if (event === request.event) await hear(value.event as never)
      }
    }
  }

  async function answer(request: WhatsappSend | WhatsappLogout) {
    const error = ask(request)
    if (error) throw error
  }

  const socket: WhatsappSocket = {
    ev: { on: (event, hear) => void hearers.push({ event, hear }) },
    async sendMessage(jid, { text }) {
      await answer({ socket: number, send: { jid, text } })
      return {}
    },
    logout: () => answer({ socket: number, logout: true }),
    end() {
      isOver = true
    },
  }
  playEvents().catch((error) => console.error('flow: WhatsApp’s events stopped:', error))
  return socket
}
