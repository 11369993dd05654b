/** One web socket to the relay that dials again by itself while it is wanted. */
export interface Link {
  want(on: boolean): void
  /** True when the text went out; nothing waits for a link that is down. */
  send(text: string): boolean
  isOpen(): boolean
  /** How many bytes of what went still wait for the network. */
  unsent(): number
}

/** Whatever fails in them is logged, and the link goes on. */
export interface LinkOptions {
  /** The address to dial, or undefined while there is none. */
  url(): Promise<string | undefined> | string | undefined
  onOpen(): void
  /** Any JSON that the relay sent. */
  onMessage(message: unknown): void
  /** A socket that had opened is gone. */
  onClose(): void
  /** After every end of a socket: its close code, and whether it had opened. */
  onEnded?(code: number, opened: boolean): void
}
