/*
 * What is used of the WhatsApp Web client, and no more: the connect code links a phone through it,
 * and a recorded day plays it.
 */

export type LoadWhatsapp = () => Promise<WhatsappLibrary>

export interface WhatsappLibrary {
  DisconnectReason: { loggedOut: number }
  Browsers: { macOS(app: string): [string, string, string] }
  /** The session kept in a folder, its files sealed with `key` where one is given. */
  sessionIn(folder: string, key?: Uint8Array): Promise<WhatsappSession>
  makeSocket(options: WhatsappSocketOptions): WhatsappSocket
}

export interface WhatsappSession {
  /** The library’s own. */
  state: unknown
  /** Saves the credentials as they are now. */
  save(): Promise<void>
}

export interface WhatsappSocketOptions {
  auth: unknown
  browser: [string, string, string]
  syncFullHistory: boolean
  markOnlineOnConnect: boolean
  /** One that says nothing. */
  logger: unknown
}

export interface WhatsappSocket {
  ev: { on(event: string, listener: (value: never) => unknown): void }
  user?: { id: string; name?: string }
  sendMessage(chat: string, content: { text: string }): Promise<unknown>
  end(error?: Error): void
  logout(): Promise<void>
  /** Knows the numbers behind "@lid" ids. */
  signalRepository?: {
    lidMapping?: { getPNForLID(lid: string): Promise<string | null> }
  }
}
