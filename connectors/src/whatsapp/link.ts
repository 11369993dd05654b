import { randomBytes } from 'node:crypto'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { messageOf, TessaryError } from '#packages/contracts'
import type {
  WhatsappEvents,
  WhatsappLibrary,
  WhatsappLink,
  WhatsappOptions,
  WhatsappSocket,
} from '../types.ts'
import { keptMessages } from './kept-messages.ts'
import { privateFolder } from './private-folder.ts'
import { phoneIn, type RawMessage, readMessage, withoutDevice } from './read-message.ts'
import { CREDENTIALS } from './session.ts'

const SEAL = 'whatsapp.session'
const SEAL_LENGTH = 32

const WAIT_MS = 1_000
const WAIT_MOST_MS = 60_000

/** From a start until the next one, a stop or the session’s end. */
interface Linking {
  events: WhatsappEvents
  /** How often it failed to come back since it was open last. */
  tries: number
  socket?: WhatsappSocket
  isOpen?: boolean
  /** Why the last try failed; a locked Keychain is told once, not each minute. */
  trouble?: string
}

interface ConnectionUpdate {
  qr?: string
  connection?: string
  lastDisconnect?: { error?: { output?: { statusCode?: number } } }
}

interface RawChat {
  id?: string | null
  name?: string | null
  /** The same chat’s id that holds its number. */
  pnJid?: string | null
}

interface History {
  chats?: RawChat[]
  messages?: RawMessage[]
}

const NO_LOG = () => {}
const SILENT = {
  level: 'silent',
  child: () => SILENT,
  trace: NO_LOG,
  debug: NO_LOG,
  info: NO_LOG,
  warn: NO_LOG,
  error: NO_LOG,
  fatal: NO_LOG,
}

/**
 * This computer as a linked device of the person’s phone, as WhatsApp’s own desktop program is one.
 * The session outlives the engine; only the person or the phone ends it.
 */
export function whatsappLink(options: WhatsappOptions): WhatsappLink {
  const { dir, lib, picture, vault, keepsSecrets, now, after, log } = options
  const folder = privateFolder(dir)
  const recent = keptMessages(folder, after)
  let linking: Linking | undefined
  let forgotten: Promise<unknown> = Promise.resolve()

  const paired = () => existsSync(join(dir, CREDENTIALS))

  /** Whatever the socket still tells counts no more, but for its messages. */
  function leave() {
    const socket = linking?.socket
    linking = undefined
    return socket
  }

  async function connect(link: Linking) {
    const library = await lib()
    await forgotten
    const key = await sealingKey()
    if (link !== linking) return
    folder.make()
    const session = await library.sessionIn(dir, key)
    if (link !== linking) return
    const socket = library.makeSocket({
      auth: session.state,
      browser: library.Browsers.macOS('The Tessary'),
      syncFullHistory: false,
      markOnlineOnConnect: false,
      logger: SILENT,
    })
    link.socket = socket
    hear(socket, 'creds.update', session.save)
    hear(socket, 'connection.update', (update: ConnectionUpdate) => {
      if (link.socket === socket && link === linking) return follow(link, update, library)
    })
    hearMessages(socket)
  }

  /** The library lets nothing that a listener throws be caught. */
  function hear<Value>(
    { ev }: WhatsappSocket,
    event: string,
    heard: (value: Value) => Promise<void> | void,
  ) {
    ev.on(event, async (value: Value) => {
      try {
        await heard(value)
      } catch (error) {
        log(`services: WhatsApp’s ${event} failed`, error)
      }
    })
  }

  /** Throws when the device’s secrets can’t be read: another key would shut the session for good. */
  async function sealingKey() {
    if (!keepsSecrets) return undefined
    const stored = (await vault.source(SEAL)) && (await vault.get(SEAL))
    if (stored) return Buffer.from(stored, 'base64')
    const key = randomBytes(SEAL_LENGTH)
    await vault.set(SEAL, key.toString('base64'))
    return key
  }

  async function follow(link: Linking, update: ConnectionUpdate, library: WhatsappLibrary) {
    const { events } = link
    if (update.qr) {
      const qr = await picture(update.qr)
      if (link === linking) events.qr(qr)
    }
    if (update.connection === 'open') {
      link.tries = 0
      link.isOpen = true
      const { id = '', name } = link.socket?.user ?? {}
      const phone = phoneIn(id)
      events.open(name && phone ? `${name} (${phone})` : (phone ?? 'your phone'), phone)
    }
    if (update.connection === 'close') {
      link.socket = undefined
      link.isOpen = false
      const reason = update.lastDisconnect?.error?.output?.statusCode
      if (reason !== library.DisconnectReason.loggedOut) return comeBack(link)
      linking = undefined
      forgotten = eraseSession()
      events.loggedOut()
    }
  }

  function comeBack(link: Linking) {
    const wait = Math.min(WAIT_MOST_MS, WAIT_MS * 2 ** link.tries++)
    after(wait, 'services: WhatsApp', async () => {
      if (link !== linking) return
      try {
        await connect(link)
      } catch (error) {
        const trouble = messageOf(error)
        if (trouble !== link.trouble) log('services: WhatsApp didn’t come back', error)
        link.trouble = trouble
        comeBack(link)
      }
    })
  }

  function hearMessages(socket: WhatsappSocket) {
    const keep = async (messages: RawMessage[] = []) => {
      const reading = { came: now(), numbered: numberedBy(socket) }
      const read = await Promise.all(messages.map((message) => readMessage(message, reading)))
      recent.add(read.filter((message) => message !== undefined))
    }
    const learn = (chats: RawChat[] = []) => {
      for (const { id, name, pnJid } of chats) {
        if (id && name) recent.name(pnJid || id, name)
      }
    }
    hear(socket, 'messages.upsert', ({ messages }: History) => keep(messages))
    hear(socket, 'chats.upsert', learn)
    // A group that is renamed comes this way.
    hear(socket, 'chats.update', learn)
    hear(socket, 'messaging-history.set', ({ chats, messages }: History) => {
      learn(chats)
      return keep(messages)
    })
  }

  /** The files go at once. */
  async function eraseSession() {
    try {
      recent.forget()
      folder.erase()
      await vault.remove(SEAL)
    } catch (error) {
      log('services: WhatsApp’s session isn’t forgotten', error)
    }
  }

  return {
    paired,

    async start(events) {
      leave()?.end()
      const link: Linking = { events, tries: 0 }
      linking = link
      try {
        await connect(link)
      } catch (error) {
        // A session that is there comes back once the disk or the Keychain does.
        if (link === linking && paired()) comeBack(link)
        throw error
      }
    },

    stop() {
      leave()?.end()
      recent.flush()
    },

    async forget() {
      const socket = leave()
      await socket?.logout().catch(() => {})
      socket?.end()
      forgotten = eraseSession()
      await forgotten
    },

    recent: recent.since,
    nameOf: recent.nameOf,
    phoneOf: phoneIn,

    async send(chat, text) {
      if (!linking?.isOpen || !linking.socket) {
        throw new TessaryError('WhatsApp isn’t linked right now.', { status: 403 })
      }
      await linking.socket.sendMessage(chat, { text })
    },
  }
}

/**
 * WhatsApp names many people by ids that hold no number. With one that does, a chat stays one chat,
 * and its link leads to its person.
 */
function numberedBy({ signalRepository }: WhatsappSocket) {
  const numbers = new Map<string, Promise<string>>()

  async function look(id: string, alternative: string | undefined) {
    if (phoneIn(id)) return withoutDevice(id)
    if (alternative && phoneIn(alternative)) return withoutDevice(alternative)
    const phone = await signalRepository?.lidMapping?.getPNForLID(id).catch(() => null)
    return withoutDevice(phone || id)
  }

  return (id: string, alternative?: string) => {
    const answer = numbers.get(id) ?? look(id, alternative)
    numbers.set(id, answer)
    return answer
  }
}
