import type { LoadWhatsapp } from '#packages/contracts'
import { notBuilt } from '../../not-built.ts'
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
  /** Plays a wait. */
  pass(ms: number): Promise<void>
}

/** A library whose sockets tell what was recorded. */
export function playWhatsApp(options: PlayWhatsappOptions): LoadWhatsapp {
  return notBuilt('playWhatsApp', options)
}
