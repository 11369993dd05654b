import type { World } from './world.ts'

/** One web socket to the relay that dials again by itself while it is wanted. */
export interface Link {
  want(on: boolean): void
  /** True when the text went out; nothing waits for a link that is down. */
  send(text: string): boolean
  isOpen(): boolean
}

export interface LinkOptions {
  /** The address to dial, or undefined while there is none. */
  url(): Promise<string | undefined>
  WebSocket: World['WebSocket']
  backoff: { first: number; most: number }
  onOpen(): void
  /** Any JSON that the relay sent. */
  onMessage(message: unknown): void
  /** A socket that had opened is gone. */
  onClose(): void
  /** After every end of a socket: its close code (0 when it has none), and whether it had opened. */
  onEnded?(code: number, opened: boolean): void
}
